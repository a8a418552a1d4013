#include "Productivity/Snippet.h"

#include "Base/ApplicationIdentifier.h"

#include <algorithm>

bool Snippet::isAllowedIn(const std::optional<QString>& bundleIdentifier) const
{
    if (allowedBundleIdentifiers.isEmpty())
        return true;
    if (!bundleIdentifier)
        return false;
    const QString identifier = comparableApplicationIdentifier(*bundleIdentifier);
    return std::any_of(allowedBundleIdentifiers.begin(), allowedBundleIdentifiers.end(),
        [&](const QString& allowed) { return comparableApplicationIdentifier(allowed) == identifier; });
}
