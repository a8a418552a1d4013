#pragma once

#include "Desktop/ApplicationWindows.h"
#include "System/PreferenceSuite.h"

#include <QSet>

// The applications whose copies the user keeps out of the history. Other processes of ours may change the list; each
// answer is as it stands now.
class UserDefaultsClipboardExclusionStore {
public:
    static constexpr QLatin1StringView applicationSuite{"com.dravlin.app.clipboard-policy.v1"};

    explicit UserDefaultsClipboardExclusionStore(const QString& suiteName = applicationSuite) : m_suite(suiteName) { }

    // The user's, as the recorder and the launcher know it.
    static const std::shared_ptr<UserDefaultsClipboardExclusionStore>& shared();

    // Throws FileError or JsonError as long as no list could be read. Then any application may be excluded.
    QSet<QString> excludedBundleIdentifiers() const;
    // By its application, or by what the window calls itself: that is all that some programs have. Throws them too.
    bool excludes(const ApplicationWindow& window) const;
    // True where that can't be told, too.
    bool mayExclude(const ApplicationWindow& window) const;
    // Ignores a blank identifier. Throws them too.
    void setExcluded(const QString& bundleIdentifier, bool isExcluded);
    void removeAll() { m_suite.remove(); }

private:
    PreferenceSuite m_suite;
};
