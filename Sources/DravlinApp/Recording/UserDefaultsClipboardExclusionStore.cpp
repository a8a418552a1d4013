#include "Recording/UserDefaultsClipboardExclusionStore.h"

#include "Base/ApplicationIdentifier.h"

using namespace Qt::StringLiterals;

namespace {

const QString listKey = u"excludedBundleIdentifiers"_s;

std::set<QString> normalized(const std::set<QString>& identifiers)
{
    std::set<QString> found;
    for (const QString& identifier : identifiers)
        found.insert(comparableApplicationIdentifier(identifier.trimmed()));
    found.erase(QString());
    return found;
}

}

QSet<QString> UserDefaultsClipboardExclusionStore::excludedBundleIdentifiers() const
{
    const std::set<QString> identifiers = normalized(m_suite.texts(listKey));
    return {identifiers.begin(), identifiers.end()};
}

bool UserDefaultsClipboardExclusionStore::excludes(const ApplicationWindow& window) const
{
    return excludedBundleIdentifiers().intersects({comparableApplicationIdentifier(window.applicationIdentifier),
        comparableApplicationIdentifier(window.windowClass)});
}

void UserDefaultsClipboardExclusionStore::setExcluded(const QString& bundleIdentifier, bool isExcluded)
{
    const QString identifier = comparableApplicationIdentifier(bundleIdentifier.trimmed());
    if (identifier.isEmpty())
        return;
    m_suite.changeTexts(listKey, [&](std::set<QString>& identifiers) {
        identifiers = normalized(identifiers);
        if (isExcluded)
            identifiers.insert(identifier);
        else
            identifiers.erase(identifier);
    });
}
