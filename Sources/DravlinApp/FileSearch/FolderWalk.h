#pragma once

#include "FileSearch/FileSearchMatch.h"

#include <QSet>
#include <QStringList>

#include <chrono>
#include <functional>
#include <optional>
#include <stop_token>

// Hidden files are left out of every search, and applications have one of their own.
bool isSearchable(const QString& fileName);

struct FoundFile {
    QString folder; // its path
    QString name;
    bool isDirectory = false;
    std::optional<Date> modificationDate; // a closed folder has none

    static FoundFile at(const QString& path); // as far as its path tells
    QString path() const { return folder.endsWith(u'/') ? folder + name : folder + u'/' + name; }
    DiscoveredFileItem item() const;
};

// Where no search goes on; MountedDisks.h tells why.
QSet<QString> closedFoldersWithin(const QStringList& roots);

// Goes along on a walk.
class FolderVisitor {
public:
    struct KnownFolder {
        int files;
        QStringList folders; // the names of those among them
    };

    virtual ~FolderVisitor() = default;
    // Before a folder is read, which it isn't where the visitor knows what it holds.
    virtual std::optional<KnownFolder> enter(const QString& /*folder*/) { return std::nullopt; }
    virtual void find(const FoundFile& file) = 0;
    virtual void leave(const QString& /*folder*/) { } // once all of it was read, unless the disk failed
};

// Looks through folders, the ones nearest to the roots first, and never follows a link below them. Leaves out what
// isn't searchable. Closed folders, and those in which programs keep what they made, are found, but not entered. The
// roots take turns, so that a large or slow one leaves the others their share.
struct FolderWalk {
    enum class End { everythingFound, tooManyFiles, outOfTime }; // a stop is the last, too

    // The walk ends at the first limit that it meets.
    int examinedFiles;
    std::chrono::milliseconds time;
    int deepestEnteredFolder; // the roots have depth 0

    End run(const QStringList& roots, std::stop_token stop, FolderVisitor& visitor) const;
    End run(const QStringList& roots, std::stop_token stop, const std::function<void(const FoundFile&)>& find) const;
};
