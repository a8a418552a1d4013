#include "Queries/TypedSum.h"

#include "Clipboard/ClipboardStorage.h"
#include "Launcher/LauncherSearch.h"

namespace {

QString lastCopyIn(const ClipboardStorage& storage)
{
    try {
        const auto items = storage.list({.capturedFrom = storage.lastCapturedAt(), .limit = 1});
        return items.value(0).readableText().value_or(QString());
    } catch (const std::exception&) {
        return {}; // whoever lists the copies tells of it
    }
}

}

std::optional<UnansweredSum> typedSum(const LauncherSearch& search, const ClipboardStorage* storage)
{
    if (search.route.scope != LauncherQueryScope::all || search.isBrowsing())
        return std::nullopt;
    const auto lastCopy = [storage] { return storage ? lastCopyIn(*storage) : QString(); };
    return UnansweredSum::of(search.route.searchText, lastCopy, search.decimalSign);
}
