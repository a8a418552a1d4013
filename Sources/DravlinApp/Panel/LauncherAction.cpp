#include "Panel/LauncherAction.h"

#include "Launcher/UnifiedLauncherModel.h"

using namespace Qt::StringLiterals;

namespace {

using enum LauncherAction;

QList<LauncherMenuEntry> markEntries(LauncherMarks marks)
{
    return {{marks.isPinned ? u"Unpin"_s : u"Pin"_s, togglePinned},
        {marks.isFavorite ? u"Remove from Favorites"_s : u"Add to Favorites"_s, toggleFavorite}};
}

LauncherMenuEntry primaryEntry(const QString& title) { return {title, primary, true}; }

LauncherMenu menu(const StoredClipboardItem& item, LauncherMarks marks)
{
    QList<LauncherMenuEntry> delivery = {primaryEntry(u"Paste"_s)};
    if (item.normalizedText || item.searchableOCRText)
        delivery.append({u"Paste as Plain Text"_s, pastePlainText, true});
    delivery.append({u"Copy Only"_s, copy, true});
    return {delivery, markEntries(marks), {{u"Delete"_s, remove}}};
}

LauncherMenu menu(const ApplicationSearchMatch&, LauncherMarks marks)
{
    return {{primaryEntry(u"Open"_s)}, markEntries(marks)};
}

LauncherMenu menu(const FileSearchMatch& match, LauncherMarks marks)
{
    QList<LauncherMenuEntry> uses = {primaryEntry(u"Open"_s), {u"Reveal in Finder"_s, revealFile}};
    if (!match.item.isDirectory)
        uses.append({u"Paste / Attach File"_s, pasteFile});
    uses.append({u"Copy Path"_s, copyFilePath});
    return {uses, markEntries(marks)};
}

LauncherMenu menuOfAnswer() { return {{primaryEntry(u"Insert Result"_s), {u"Copy Result"_s, copy}}}; }
LauncherMenu menu(const CalculationResult&, LauncherMarks) { return menuOfAnswer(); }
LauncherMenu menu(const DeveloperUtilityResult&, LauncherMarks) { return menuOfAnswer(); }

LauncherMenu menu(const CommandDescriptor&, LauncherMarks) { return {{primaryEntry(u"Run"_s)}}; }

}

LauncherMarks launcherMarks(const UnifiedLauncherResult& result, UnifiedLauncherModel& model)
{
    if (const auto* const item = result.as<StoredClipboardItem>())
        return {item->pinned, item->favorite};
    const auto marks = [](const UsageStore& usage, const QString& key) {
        return LauncherMarks{usage.isPinned(key), usage.isFavorite(key)};
    };
    if (const auto* const match = result.as<ApplicationSearchMatch>())
        return marks(model.applicationUsage(), match->application.id);
    if (const auto* const match = result.as<FileSearchMatch>())
        return marks(model.fileUsage(), match->item.path);
    return {};
}

LauncherMenu launcherMenu(const UnifiedLauncherResult& result, LauncherMarks marks)
{
    return std::visit([&](const auto& found) { return menu(found, marks); }, result.found);
}
