#pragma once

#include "System/PreferenceSuite.h"

#include <QStringList>

// A folder that file search looks in.
struct FileSearchLocation {
    enum class Source { automatic, user };

    QString path;
    Source source = Source::user;

    bool operator==(const FileSearchLocation&) const = default;
};

// The folders that the user added, and ~/Projects as long as it exists.
class FileSearchLocationStore {
public:
    explicit FileSearchLocationStore(const QString& suiteName = QStringLiteral("com.quenzel.dravlin.files"))
        : m_suite(suiteName)
    {
    }

    // Each folder once, the automatic one first. One that the user added stays when it is gone.
    QList<FileSearchLocation> locations() const;
    QStringList roots() const;

    // Answer whether the stored list changed. The automatic folder can neither be added nor removed. Throw FileError.
    bool add(const QString& folder);
    bool remove(const QString& folder);

private:
    PreferenceSuite m_suite;
};
