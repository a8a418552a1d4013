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

const std::shared_ptr<UserDefaultsClipboardExclusionStore>& UserDefaultsClipboardExclusionStore::shared()
{
    static const auto store = std::make_shared<UserDefaultsClipboardExclusionStore>();
    return store;
}

QSet<QString> UserDefaultsClipboardExclusionStore::excludedBundleIdentifiers() const
{
    const Json::Value list = m_suite.knownValues()->value(listKey);
    const std::set<QString> identifiers =
        list.isNull() ? std::set<QString>() : normalized(Json::read<std::set<QString>>(list));
    return {identifiers.begin(), identifiers.end()};
}

bool UserDefaultsClipboardExclusionStore::excludes(const ApplicationWindow& window) const
{
    return excludedBundleIdentifiers().intersects({comparableApplicationIdentifier(window.applicationIdentifier),
        comparableApplicationIdentifier(window.windowClass)});
}

bool UserDefaultsClipboardExclusionStore::mayExclude(const ApplicationWindow& window) const
{
    try {
        return excludes(window);
    } catch (const AnyError& error) {
        qWarning("The excluded applications aren't known: %s", error.what());
        return true;
    }
}

void UserDefaultsClipboardExclusionStore::setExcluded(const QString& bundleIdentifier, bool isExcluded)
{
    const QString identifier = comparableApplicationIdentifier(bundleIdentifier.trimmed());
    if (identifier.isEmpty())
        return;
    excludedBundleIdentifiers(); // throws where something else stands in place of the list, which this would replace
    m_suite.changeTexts(listKey, [&](std::set<QString>& identifiers) {
        identifiers = normalized(identifiers);
        if (isExcluded)
            identifiers.insert(identifier);
        else
            identifiers.erase(identifier);
    });
}
