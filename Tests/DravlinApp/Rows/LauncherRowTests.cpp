#include "Rows/LauncherRows.h"

#include "Actions/BuiltinCommands.h"
#include "DravlinApp/Actions/RecordTesting.h"
#include "Look/Style/Symbols.h"
#include "Rows/RelativeDate.h"
#include "SDK/ExtensionSDKProtocol.h"
#include "Support/Testing.h"
#include "Workspace/SettingsCatalog.h"
#include "Workspace/WorkspacePreferences.h"

#include <QDateTime>
#include <QFile>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

const Date now = currentDate();

StoredClipboardItem clipboardItem(StoredClipboardContentKind kind, const std::optional<QString>& text = {})
{
    StoredClipboardItem item{};
    item.contentKind = kind;
    item.normalizedText = text;
    item.lastCapturedAt = now - 12min;
    return item;
}

LauncherRow rowOf(const decltype(UnifiedLauncherResult::found)& found, LauncherMarks marks = {})
{
    return launcherRow({found}, marks, now);
}

// Titles by group: "Paste, Copy Only | Pin".
QString menuOf(const decltype(UnifiedLauncherResult::found)& found, LauncherMarks marks = {})
{
    QStringList groups;
    for (const auto& group : launcherMenu({found}, marks)) {
        QStringList titles;
        for (const LauncherMenuEntry& entry : group) {
            if (entry.isListed)
                titles.append(entry.title + (entry.selectsRow ? u"*"_s : QString()));
        }
        groups.append(titles.join(u", "_s));
    }
    return groups.join(u" | "_s);
}

}

TEST(LauncherRowTests, namesClipboardItemsByWhatTheyHold)
{
    using enum StoredClipboardContentKind;
    StoredClipboardItem readImage = clipboardItem(image);
    readImage.searchableOCRText = u""_s;
    const std::pair<StoredClipboardItem, QString> cases[] = {
        {clipboardItem(text, u"\tone\r\ntwo\n\t\t  three\rfour"_s), u"one two three four"_s},
        {clipboardItem(text, u"\n"_s), u" "_s},
        {clipboardItem(text), u"Clipboard item"_s},
        {clipboardItem(image), u"Image"_s},
        {readImage, u"Clipboard item"_s},
        {clipboardItem(richText), u"Rich text"_s},
    };
    for (const auto& [item, title] : cases)
        EXPECT_EQ(rowOf(item).title, title);
}

TEST(LauncherRowTests, tellsWhereAndWhenAndHowOftenSomethingWasCopied)
{
    StoredClipboardItem item = clipboardItem(StoredClipboardContentKind::image);
    EXPECT_EQ(rowOf(item).subtitle, u"12 minutes ago"_s);
    item.sourceDisplayName = u"Text Editor"_s;
    item.captureCount = 3;
    EXPECT_EQ(rowOf(item).subtitle, u"Text Editor  •  12 minutes ago  •  ×3"_s);

    item.sourceDisplayName = u"محرر"_s; // whose direction the line would take, and show "3×"
    EXPECT_EQ(rowOf(item).subtitle, u"\u2068محرر\u2069  •  \u206812 minutes ago\u2069  •  \u2068×3\u2069"_s);

    item.enrichmentState = rawValue(ClipboardEnrichmentState::ocrPending);
    EXPECT_TRUE(rowOf(item).badges.isEmpty());
    item.enrichmentState = rawValue(ClipboardEnrichmentState::ocrProcessing);
    const QList<LauncherBadge> badges = {{u"pin.fill"_s, u"Pinned"_s}, {{}, u"Reading text…"_s}};
    EXPECT_EQ(rowOf(item, {.isPinned = true}).badges, badges);
}

TEST(LauncherRowTests, tellsFoldersFromFiles)
{
    FileSearchMatch match;
    match.item.pathHint = u"~/a"_s;
    EXPECT_EQ(rowOf(match).kind, u"File"_s);
    EXPECT_EQ(rowOf(match).subtitle, u"~/a"_s);
    match.item.isDirectory = true;
    EXPECT_EQ(rowOf(match).kind, u"Folder"_s);
    EXPECT_EQ(rowOf(match).hint, u"Opens this folder"_s);
}

TEST(LauncherRowTests, sumsUpTheUsersRecords)
{
    const auto detail = [](const auto& match) {
        const LauncherRow row = rowOf(match, {.isFavorite = true});
        QStringList texts;
        for (const LauncherBadge& badge : row.badges)
            texts.append(badge.text);
        return texts.join(u", "_s) + u" | "_s + row.subtitle;
    };
    QuicklinkMatch quicklink{quicklinkOf(u"Docs"_s, u"a:{{query}}"_s), 0, {}};
    EXPECT_EQ(detail(quicklink), u"Favorite Quicklink, Argument | a:{{query}}  •  needs argument"_s);
    quicklink.argument = u"words"_s;
    quicklink.quicklink.tags = {u"web"_s, u"docs"_s};
    EXPECT_EQ(detail(quicklink), u"Favorite Quicklink, Argument | a:{{query}}  •  web, docs"_s);

    SnippetMatch snippet;
    EXPECT_EQ(detail(snippet), u"Favorite Snippet | Reusable text"_s);
    snippet.snippet.keyword = u";k"_s;
    snippet.snippet.allowedBundleIdentifiers = {u"firefox"_s};
    EXPECT_EQ(detail(snippet), u"Favorite Snippet, App Rule | ;k  •  app-specific"_s);

    WindowLayoutMatch layout;
    const std::pair<WindowDisplayPreference, QString> displays[] = {
        {DisplayRole::previous, u"Previous display"_s},
        {NamedDisplay{u"Projector"_s}, u"Projector"_s},
        {IdentifiedDisplay{u"7"_s, u"Desk"_s}, u"Desk"_s},
    };
    for (const auto& [preference, label] : displays) {
        layout.layout.displayPreference = preference;
        EXPECT_EQ(detail(layout), "Favorite window layout | "_L1 + label);
    }
    layout.layout.tags = {u"window"_s, u"layout"_s};
    EXPECT_EQ(detail(layout), u"Favorite window layout | Desk  •  window, layout"_s);

    EXPECT_EQ(detail(NoteMatch()), u"Favorite note | Local note"_s);
    const QString sprout = u"🌱"_s;
    EXPECT_EQ(rowOf(NoteMatch{noteOf({}, "a\r\n"_L1 + sprout.repeated(200))}).subtitle, "a "_L1 + sprout.repeated(138));
}

TEST(LauncherRowTests, offersASettingUnlessItIsThePresentLook)
{
    QStringList disabled;
    for (const SettingEntry& setting : SettingsCatalog::entries({})) {
        const LauncherMenuEntry entry = launcherMenu({WorkspaceSettingMatch{setting}}, {}).at(0).at(0);
        EXPECT_EQ(entry.title, setting.selected ? u"Selected"_s : u"Apply"_s);
        if (!entry.isEnabled)
            disabled.append(setting.title);
    }
    EXPECT_EQ(disabled, (QStringList{u"Theme: System"_s, u"Accent: System"_s, u"Result Density: Comfortable"_s}));
}

TEST(LauncherRowTests, offersWhatCanBeDoneWithEachKind)
{
    using enum StoredClipboardContentKind;
    FileSearchMatch folder;
    folder.item.isDirectory = true;
    EXPECT_EQ(menuOf(clipboardItem(text, u"a"_s)),
        u"Paste*, Paste as Plain Text*, Copy Only* | Pin, Add to Favorites | Delete"_s);
    EXPECT_EQ(
        menuOf(clipboardItem(image), {true, true}), u"Paste*, Copy Only* | Unpin, Remove from Favorites | Delete"_s);
    EXPECT_EQ(menuOf(ApplicationSearchMatch()), u"Open* | Pin, Add to Favorites"_s);
    EXPECT_EQ(menuOf(FileSearchMatch()),
        u"Open*, Show in File Manager, Paste / Attach File, Copy Path | Pin, Add to Favorites"_s);
    EXPECT_EQ(menuOf(folder), u"Open*, Show in File Manager, Copy Path | Pin, Add to Favorites"_s);
    EXPECT_EQ(menuOf(QuicklinkMatch()), u"Open*, Copy Resolved Target | Edit…, Add to Favorites | Delete"_s);
    EXPECT_EQ(menuOf(SnippetMatch()), u"Insert*, Copy Expanded Text | Edit…, Add to Favorites | Delete"_s);
    EXPECT_EQ(menuOf(WindowLayoutMatch()), u"Apply Layout* | Add to Favorites | Delete"_s);
    EXPECT_EQ(
        menuOf(NoteMatch(), {.isFavorite = true}), u"Edit Note, Copy Note Body | Remove from Favorites | Delete"_s);
    EXPECT_EQ(menuOf(CalculationResult()), u"Insert Result*, Copy Result"_s);
    EXPECT_EQ(menuOf(CommandRequest()), u"Run*"_s);
    EXPECT_EQ(menuOf(SDKEmittedLauncherItem()), u"Copy Result*"_s);
}

TEST(LauncherRowTests, hasASymbolForEachRow)
{
    QStringList names;
    for (const CommandDescriptor& builtin : BuiltinCommands::prototype())
        names.append(rowOf(CommandRequest{builtin}).symbol);
    for (const auto kind : allCases<StoredClipboardContentKind>())
        names.append(rowOf(clipboardItem(kind)).symbol);
    FileSearchMatch folder;
    folder.item.isDirectory = true;
    CommandDescriptor command;
    command.iconName = u"app"_s;
    const ExtensionSDKManifestV1 extension;
    names.append(ExtensionSDKProtocolV1::descriptor(extension, {}).iconName);
    QList<LauncherRow> rows;
    rows.append(rowOf(clipboardItem(StoredClipboardContentKind::text), {true, true}));
    rows.append(rowOf(ApplicationSearchMatch()));
    rows.append(rowOf(FileSearchMatch()));
    rows.append(rowOf(folder));
    rows.append(rowOf(CalculationResult()));
    rows.append(rowOf(DeveloperUtilityResult()));
    rows.append(rowOf(CommandRequest{command}));
    rows.append(rowOf(SDKEmittedLauncherItem()));
    rows.append({rowOf(QuicklinkMatch()), rowOf(SnippetMatch()), rowOf(WindowLayoutMatch()), rowOf(NoteMatch())});
    for (const SettingEntry& setting : SettingsCatalog::entries({}))
        rows.append(rowOf(WorkspaceSettingMatch{setting}));
    for (const LauncherRow& row : rows) {
        names.append({row.symbol, row.actionSymbol});
        for (const LauncherBadge& badge : row.badges)
            names.append(badge.symbol);
    }
    const auto drawn = [](const QString& name) { return Symbols::pixmap(name, 16, Qt::black, 1).toImage(); };
    for (const QString& name : names)
        EXPECT_NE(drawn(name), drawn(u"unknown"_s)) << name.toStdString();
}

TEST(LauncherRowTests, countsTimeAsPeopleDo)
{
    const QDateTime noon(QDate(2025, 6, 18), QTime(12, 0));
    const auto told = [&](const QDateTime& moment) {
        return relativeDate(
            *dateFromSeconds(double(moment.toSecsSinceEpoch())), *dateFromSeconds(double(noon.toSecsSinceEpoch())));
    };
    EXPECT_EQ(told(noon), u"now"_s);
    EXPECT_EQ(told(noon.addSecs(-59)), u"59 seconds ago"_s);
    EXPECT_EQ(told(noon.addSecs(-60)), u"1 minute ago"_s);
    EXPECT_EQ(told(noon.addSecs(-23 * 3600)), u"23 hours ago"_s);
    EXPECT_EQ(told(noon.addDays(-1).addSecs(-3600)), u"yesterday"_s);
    EXPECT_EQ(told(noon.addDays(-1).addSecs(-13 * 3600)), u"2 days ago"_s) << "after midnight, though under 48 hours";
    EXPECT_EQ(told(noon.addDays(-13)), u"1 week ago"_s) << "though not last week";
    EXPECT_EQ(told(noon.addDays(-15)), u"2 weeks ago"_s);
    EXPECT_EQ(told(noon.addDays(-50)), u"1 month ago"_s) << "though not last month";
    EXPECT_EQ(told(noon.addDays(-800)), u"2 years ago"_s);
}
