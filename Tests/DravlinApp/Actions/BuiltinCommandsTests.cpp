#include "Actions/BuiltinCommands.h"

#include "Actions/CommandTables.h"
#include "Commands/CommandRegistry.h"
#include "Commands/DravlinShortcutCatalog.h"
#include "Commands/LauncherCommandMatcher.h"
#include "Desktop/DesktopWords.h"
#include "Support/Testing.h"
#include "Workspace/SettingsCatalog.h"
#include "Workspace/WorkspacePreferences.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

TEST(BuiltinCommandsTests, readsItsTable)
{
    const CommandRegistry commands(BuiltinCommands::prototype());
    const CommandDescriptor calendar = {{u"calendar.open"_s}, u"Calendar"_s,
        u"Review upcoming events locally after explicit Calendar access"_s, u"calendar"_s,
        {u"calendar"_s, u"event"_s, u"events"_s, u"schedule"_s, u"agenda"_s, u"today"_s, u"tomorrow"_s},
        {u"calendar"_s, u"events"_s, u"agenda"_s, u"schedule"_s}, {{u"open"_s, u"Open"_s, u"⌥⇧E"_s}},
        {CommandPermission::calendar}, {}};
    const CommandDescriptor quit = {{u"launcher.quit"_s}, u"Quit Dravlin"_s, std::nullopt, u"power"_s,
        {u"exit"_s, u"close"_s}, {u"quit"_s}, {{u"run"_s, u"Run"_s, u"↩"_s}}, {CommandPermission::none}, {}};
    EXPECT_EQ(commands.descriptor(calendar.id), calendar);
    EXPECT_EQ(commands.inOrder().last(), quit);
    EXPECT_EQ(commands.descriptor({u"notes.add"_s})->actions.first().keyboardHint, std::nullopt);
}

// A second entry for a command would never run, nor would a key with a misspelt one.
TEST(BuiltinCommandsTests, haveOneEntryEachAlsoForTheirKeys)
{
    QStringList ids;
    for (const auto table : commandTables) {
        for (const CommandEntry& entry : table())
            ids.append(entry.id);
    }
    EXPECT_EQ(ids.removeDuplicates(), 0);
    for (const DravlinShortcutDescriptor& shortcut : DravlinShortcutCatalog::all()) {
        const QString& command = shortcut.command.rawValue;
        EXPECT_TRUE(command.isEmpty() || ids.contains(command)) << command.toStdString();
    }
}

TEST(BuiltinCommandsTests, areFoundByWhatIsTyped)
{
    const auto best = [](const QString& typed) {
        const LauncherQueryRoute route = LauncherQueryRouter::route(typed);
        std::pair<int, QStringList> found;
        for (const CommandDescriptor& command : BuiltinCommands::prototype()) {
            const int score = LauncherCommandMatcher::score(route, command).value_or(0);
            if (score > found.first)
                found = {score, {}};
            if (score > 0 && score == found.first)
                found.second.append(command.id.rawValue);
        }
        return found;
    };
    const std::tuple<QString, int, QString> cases[] = {
        {u"shortcuts"_s, 1000, u"launcher.open-shortcuts"_s},
        {u"lkscr"_s, 542, u"system.lock-screen"_s},
        {u"cal: dentist"_s, 1000, u"calendar.open"_s},
        {u"people:"_s, 1000, u"contacts.open"_s},
        {u"ask: why"_s, 1000, u"ai.ask"_s},
        {u"translate: ja"_s, 1000, u"ai.translate"_s},
        {u"dictate:"_s, 1000, u"ai.dictate"_s},
        {u"screen:"_s, 1000, u"ai.screen-context"_s},
    };
    for (const auto& [typed, score, command] : cases)
        EXPECT_EQ(best(typed), std::pair(score, QStringList{command})) << typed.toStdString();

    const auto [score, commands] = best(u"cmd: -"_s);
    EXPECT_EQ(score, 100);
    EXPECT_EQ(commands.size(), BuiltinCommands::prototype().size());
}

// So have the settings, whose texts are searched and shown in the same way.
TEST(BuiltinCommandsTests, haveWordsOfThisDesktop)
{
    QStringList shown;
    for (const CommandDescriptor& command : BuiltinCommands::prototype())
        shown.append({desktopWords(command.title), desktopWords(command.subtitle.value_or(QString()))});
    for (const SettingEntry& setting : SettingsCatalog::entries({}))
        shown.append({desktopWords(setting.title), desktopWords(setting.subtitle)});
    for (const DravlinShortcutDescriptor& shortcut : DravlinShortcutCatalog::all())
        shown.append({desktopKeys(shortcut.keys), shortcut.detail});
    const QRegularExpression foreign(u"\\bMac|\\bmacOS|Finder|[⌘⌥⇧⌃⌫]"_s);
    EXPECT_EQ(shown.filter(foreign), QStringList());
    EXPECT_TRUE(shown.contains(u"Sleep"_s));
}
