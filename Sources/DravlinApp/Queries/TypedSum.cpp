#include "Queries/TypedSum.h"

#include "Clipboard/ClipboardStorage.h"
#include "Launcher/LauncherSearch.h"

std::optional<UnansweredSum> typedSum(const LauncherSearch& search, const ClipboardStorage* storage)
{
    if (search.route.scope != LauncherQueryScope::all || search.isBrowsing())
        return std::nullopt;
    QString lastCopy;
    try {
        if (storage) {
            const auto items = storage->list({.capturedFrom = storage->lastCapturedAt(), .limit = 1});
            lastCopy = items.value(0).readableText().value_or(QString());
        }
    } catch (const std::exception&) {
        // Whoever lists the copies tells of it.
    }
    return UnansweredSum::of(search.route.searchText, lastCopy, search.decimalSign);
}
