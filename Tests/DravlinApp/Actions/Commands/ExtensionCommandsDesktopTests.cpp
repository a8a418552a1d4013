#include "Actions/CommandDispatch.h"
#include "DravlinApp/Actions/TestLauncher.h"
#include "DravlinApp/ClipboardText.h"
#include "DravlinApp/DocumentationPage.h"
#include "DravlinApp/Viewer.h"
#include "DravlinExtensions/Catalogs/ExtensionTesting.h"
#include "Hosts/ExtensionHostClient.h"
#include "Launcher/LauncherSearch.h"
#include "Launcher/SourceAnswer.h"
#include "Queries/LauncherSources.h"

using namespace Qt::StringLiterals;

namespace {

class ExtensionCommandsDesktopTests : public ExtensionTesting {
protected:
    LauncherServices services() const
    {
        LauncherServices services;
        services.extensionCatalog = catalog;
        services.extensionHostClient = std::make_shared<ExtensionHostClient>(catalog, helperPath);
        return services;
    }

    // The extension's rows for what is typed.
    QList<CommandRequest> find(const QString& typed)
    {
        model.type(typed);
        EXPECT_TRUE(comesTrue([&] { return !model.isLoading(); }));
        QList<CommandRequest> found;
        for (const UnifiedLauncherResult& row : model.results()) {
            if (row.id().startsWith("command:extension."_L1))
                found.append(*row.as<CommandRequest>());
        }
        return found;
    }

    // A command that runs what is typed behind its name.
    QDir installShell(qint64 timeout = 20'000) const
    {
        ScriptCommandManifest shell = command(u"do"_s);
        shell.acceptsQuery = true;
        shell.timeoutMilliseconds = timeout;
        return install(u"e"_s, {shell}, R"(eval "$1")");
    }
    void run(const QString& script) { performCommand(launcher, find("ext: do "_L1 + script).value(0)); }

    const Viewer viewer; // before the first search, after which the desktop takes a while to notice new applications
    TestLauncher launcher{services()};
    UnifiedLauncherModel& model = launcher.model();
};

}

TEST_F(ExtensionCommandsDesktopTests, reloadListsTheCommandsWhereCommandsAreLookedFor)
{
    performCommand(launcher, CommandID{u"extensions.reload"_s});
    EXPECT_TRUE(launcher.says(u"Loaded 0 extension commands · SDK 0"_s));
    installShell();
    performCommand(launcher, CommandID{u"extensions.reload"_s});
    EXPECT_TRUE(launcher.says(u"Loaded 1 extension command · SDK 0"_s));
    EXPECT_EQ(model.query(), u"ext: "_s);
    ASSERT_EQ(model.results().size(), 1);
    EXPECT_EQ(model.results().first().score, 265);

    install(u"b"_s, {});
    install(u"c"_s, {});
    performCommand(launcher, CommandID{u"extensions.reload"_s});
    EXPECT_TRUE(launcher.says(u"Loaded 1 extension command · SDK 0 · Left out b: invalidCommandCount, and 1 more"_s));

    for (const QString& typed : {u"do"_s, u"do this"_s, u">"_s, u"> do"_s})
        EXPECT_EQ(find(typed).size(), 1) << typed.toStdString();
    for (const QString& typed : {u""_s, u"app: do"_s})
        EXPECT_EQ(find(typed).size(), 0) << typed.toStdString();
}

TEST_F(ExtensionCommandsDesktopTests, copiesWhatASuccessfulRunPrints)
{
    installShell();
    const std::tuple<QString, QString, QByteArray> cases[] = {
        {u"yes x | tr -d '\\n' | head -c 5000"_s, u"Extension output copied (truncated)"_s, QByteArray(4096, 'x')},
        {u"echo ' Ada '"_s, u"Extension output copied"_s, "Ada"},
        {u"echo ' '"_s, u"Extension completed"_s, "Ada"},
        {u"echo half; exit 3"_s, u"Extension command exited with code 3."_s, "Ada"},
        {u"kill -KILL $PPID"_s, u"Extension host could not run the command."_s, "Ada"},
        {u"printf 'run.js:1\\n\\nTypeError: no\\n  at run.js:1:5\\n\\nnode 18\\n' >&2; false"_s,
            u"Extension failed repeatedly and was quarantined. “Clear Extension Quarantine” brings it back. TypeError: no"_s,
            "Ada"},
    };
    for (const auto& [script, status, copied] : cases) {
        run(script);
        EXPECT_TRUE(launcher.says(status));
        EXPECT_EQ(clipboardText(), copied);
    }
    ASSERT_EQ(model.results().size(), 1) << "one more Return means this row, not the one below";
    performCommand(launcher, *model.selectedResult()->as<CommandRequest>());
    EXPECT_TRUE(launcher.says(
        u"Extension is temporarily quarantined after repeated failures. “Clear Extension Quarantine” brings it back."_s));
    EXPECT_TRUE(find(u"ext: do"_s).isEmpty());
    EXPECT_EQ(extensionQuery({LauncherQueryRouter::route(u"ext: do"_s)}, services())({}).notice,
        u"“Clear Extension Quarantine” brings back what failed repeatedly"_s);
    performCommand(launcher, CommandID{u"extensions.clear-quarantine"_s});
    EXPECT_TRUE(launcher.says(u"Extension quarantine cleared"_s));
    EXPECT_EQ(model.results().size(), 1);
}

TEST_F(ExtensionCommandsDesktopTests, tellsOfRunsThatTakeTooLong)
{
    installShell(100);
    for (const QString& status : {u"Extension command timed out"_s, u"Extension command timed out"_s,
             u"Extension timed out repeatedly and was quarantined. “Clear Extension Quarantine” brings it back."_s}) {
        run(u"sleep 100"_s);
        EXPECT_TRUE(launcher.says(status));
    }
}

TEST_F(ExtensionCommandsDesktopTests, launcherGoesOnWhileAScriptRuns)
{
    const QDir extension = installShell();
    run(u"mkdir begun; until test -e over; do sleep 0.01; done"_s);
    ASSERT_TRUE(comesTrue([&] { return extension.exists(u"begun"_s); }));
    EXPECT_TRUE(launcher.says(u"Extension is running…"_s));
    run(u"echo meanwhile"_s);
    EXPECT_TRUE(launcher.says(u"Extension output copied"_s));
    extension.mkdir(u"over"_s);
    EXPECT_TRUE(launcher.says(u"Extension completed"_s));
}

TEST_F(ExtensionCommandsDesktopTests, opensTheFolderOrSaysThatItCouldNot)
{
    performCommand(launcher, CommandID{u"extensions.open-folder"_s});
    EXPECT_TRUE(launcher.says(u"Extensions folder opened"_s));
    EXPECT_EQ(launcher.state, TestLauncher::State::hidden) << "it would cover the folder";
    const QString extensions = QDir::homePath() + "/.local/share/com.quenzel.dravlin/Extensions"_L1;
    EXPECT_TRUE(viewer.hasOpened(extensions));

    // Now its entry names a folder to begin in that isn't there.
    const QString entry = QDir::homePath() + "/.local/share/applications/viewer.desktop"_L1;
    writeFile(entry, Files::read(entry, 10'000) + "Path=/no/such/folder\n");
    performCommand(launcher, CommandID{u"extensions.open-folder"_s});
    EXPECT_TRUE(launcher.says(u"Could not open the Extensions folder."_s));
}

// The page's own lines, and an installed copy of Dravlin, used with the keyboard.
TEST_F(ExtensionCommandsDesktopTests, exampleOfTheDocumentationWorks)
{
    const DocumentationPage page(u"ScriptExtensions.md"_s);
    const QString typed = page.between(u"type `"_s, u"`"_s);
    const QByteArray promised = page.between(u"press Return. `"_s, u"`"_s).toUtf8();
    ASSERT_FALSE(promised.isEmpty());
    outputOf(u"sh"_s, {}, page.between(u"```sh\n"_s, u"```"_s).toUtf8());

    outputOf(u"cmake"_s, {u"--install"_s, qEnvironmentVariable("DRAVLIN_PROGRAMS"), u"--prefix"_s, folder.path()});
    const QString program = folder.filePath(u"bin/Dravlin"_s);
    QProcess dravlin;
    dravlin.start(program, {u"--at-login"_s}); // without the welcome, which would take the keyboard
    ASSERT_TRUE(windowComes(u"Dravlin"_s));
    outputOf(program, {}); // a second start shows the launcher
    ASSERT_TRUE(comesTrue([] {
        return outputOf(u"xdotool"_s, {u"getactivewindow"_s, u"getwindowname"_s}) == "Dravlin\n";
    }));
    outputOf(u"xdotool"_s, {u"type"_s, typed});
    outputOf(u"xdotool"_s, {u"key"_s, u"Return"_s});
    EXPECT_TRUE(comesTrue([&] { return clipboardText() == promised; }));
    dravlin.terminate();
    EXPECT_TRUE(dravlin.waitForFinished());
}
