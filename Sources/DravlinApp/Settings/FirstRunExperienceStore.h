#pragma once

#include "Base/UserFolders.h"
#include "System/PreferenceSuite.h"

// Which version of the welcome, or of another thing to be said once, the user has seen to its end.
class FirstRunExperienceStore {
public:
    explicit FirstRunExperienceStore(const QString& suiteName = UserFolders::dravlin,
        const QString& key = QStringLiteral("productExperience.welcomeVersion"))
        : m_suiteName(suiteName), m_key(key)
    {
    }

    bool shouldPresent() const;
    // These throw FileError.
    void markCompleted() const;
    void reset() const;

private:
    QString m_suiteName;
    QString m_key;
};
