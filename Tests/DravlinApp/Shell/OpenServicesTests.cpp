#include "Shell/OpenServices.h"

#include "Actions/CommandDispatch.h"
#include "DravlinApp/Actions/RecordTesting.h"
#include "DravlinApp/Dialogs.h"
#include "Launcher/PreferenceChanges.h"
#include "Look/Style/Palette.h"
#include "Panel/LauncherPanelController.h"

using namespace Qt::StringLiterals;

namespace {

class OpenServicesTests : public RecordTesting { };

struct FirstPaint : QObject {
    QColor surface;

    bool eventFilter(QObject* window, QEvent* event) override
    {
        if (event->type() == QEvent::Paint && !surface.isValid())
            surface = static_cast<QWidget*>(window)->palette().color(ColorRole::surface);
        return false;
    }
};

// What the user tries, a scope or a command, and what the status line tells them.
using Answers = QList<std::pair<QString, QString>>;

struct Damage {
    QStringList paths; // each in turn; a file with nonsense takes the place of the file or folder
    QStringList absent; // the services that are missing then
    Answers answers;
};

QStringList absentIn(const LauncherServices& services)
{
    const std::pair<QString, bool> known[] = {
        {u"clipboard"_s, services.storage != nullptr},
        {u"productivity"_s, services.productivityStore != nullptr},
        {u"layouts"_s, services.windowLayoutStore != nullptr},
        {u"workspace"_s, services.workspaceStore != nullptr},
        {u"archives"_s, services.userDataArchiveCoordinator != nullptr},
        {u"workflows"_s, services.workflowStore != nullptr},
        {u"scripts"_s, services.extensionCatalog && services.extensionHostClient},
        {u"SDK"_s, services.sdkExtensionCatalog && services.sdkExtensionHostClient},
        {u"AI"_s, services.aiProviderCoordinator && services.aiExecutionCoordinator},
    };
    QStringList absent;
    for (const auto& [name, isThere] : known) {
        if (!isThere)
            absent.append(name);
    }
    return absent;
}

const Damage damages[] = {
    {{u"com.dravlin.app/Database/dravlin.sqlite"_s, u"com.dravlin.app/Attachments"_s}, {u"clipboard"_s},
        {{QString(), u"Clipboard history is unavailable."_s}, {u"clip: a"_s, u"Clipboard history is unavailable."_s}}},
    {{u"com.quenzel.dravlin/Productivity/productivity.json"_s, u"com.quenzel.dravlin/Productivity"_s},
        {u"productivity"_s, u"archives"_s},
        {{u"link: "_s, u"Productivity storage is unavailable."_s},
            {u"snip: a"_s, u"Productivity storage is unavailable."_s},
            {u"productivity.add-quicklink"_s, u"Productivity storage is unavailable."_s},
            {u"productivity.export"_s, u"Productivity storage is unavailable."_s},
            {u"workspace.export"_s, u"User-data export is unavailable."_s}}},
    {{u"com.quenzel.dravlin/WindowLayouts/window-layouts.json"_s, u"com.quenzel.dravlin/WindowLayouts"_s},
        {u"layouts"_s, u"archives"_s},
        {{u"window: "_s, u"Window layout storage is unavailable."_s},
            {u"window.save-layout"_s, u"Window layout storage is unavailable."_s}}},
    {{u"com.quenzel.dravlin/Workspace/workspace.json"_s, u"com.quenzel.dravlin/Workspace"_s},
        {u"workspace"_s, u"archives"_s},
        {{u"note: a"_s, u"Notes storage is unavailable."_s}, {u"settings: "_s, u"Settings storage is unavailable."_s},
            {u"notes.add"_s, u"Notes storage is unavailable."_s},
            {u"workspace.import"_s, u"User-data import is unavailable."_s}}},
    {{u"com.quenzel.dravlin/workflows-v1.json"_s}, {u"workflows"_s},
        {{u"workflow: a"_s, u"Workflow storage is unavailable."_s},
            {u"workflow.manage"_s, u"Workflow storage is unavailable."_s}}},
    {{u"com.quenzel.dravlin/Extensions"_s}, {u"scripts"_s, u"SDK"_s},
        {{u"ext: a"_s, u"Extension support is unavailable."_s},
            {u"extensions.reload"_s, u"Extension support is unavailable."_s},
            {u"extensions.manage"_s, u"Extensions are unavailable."_s}}},
    {{u"com.quenzel.dravlin/AI/providers.json"_s, u"com.quenzel.dravlin/AI"_s}, {u"AI"_s},
        {{u"ai.chat"_s, u"AI is unavailable. Configure an AI provider first."_s},
            {u"ai.configure-providers"_s, u"AI provider settings are unavailable."_s}}},
};

}

TEST_F(OpenServicesTests, putTheStoredLookInForceBeforeThePanelIsFirstPainted)
{
    workspace.setPreferences({.theme = DravlinThemePreference::dark, .launcherOpacity = 0.8});
    LauncherPanelController started(openServices());
    FirstPaint first;
    started.window().installEventFilter(&first);
    started.window().show();
    ASSERT_TRUE(QTest::qWaitFor([&] { return first.surface.isValid(); }, 30'000));
    EXPECT_LT(first.surface.lightness(), 64);
    EXPECT_NEAR(started.window().windowOpacity(), 0.8, 0.01);
    followAppearance({});
}

TEST(DamagedStoresTests, eachCostsItsAreaAlone)
{
    QDir(UserFolders::applicationSupport()).removeRecursively(); // what other tests left there
    ASSERT_EQ(absentIn(openServices()), QStringList());
    const QByteArray nonsense = "{\"notes\": [";
    for (const auto& [paths, absent, answers] : damages) {
        for (const QString& relativePath : paths) {
            SCOPED_TRACE(relativePath.toStdString());
            const QString path = QFileInfo(UserFolders::applicationSupport()).path() + u'/' + relativePath;
            const QString sound = path + ".sound"_L1;
            const bool wasThere = QDir().rename(path, sound);
            Files::write(path, nonsense);
            {
                TestLauncher started(openServices());
                EXPECT_EQ(absentIn(started.services()), absent);
                for (const auto& [tried, said] : answers) {
                    started.model().setScopePrefix({});
                    const bool isCommand = tried.contains(u'.');
                    if (isCommand)
                        performCommand(started, CommandID{tried});
                    else
                        started.model().setScopePrefix(tried);
                    EXPECT_TRUE(started.says(said)) << tried.toStdString();
                }
                EXPECT_EQ(OpenDialog::titles(), QStringList());
            }
            EXPECT_EQ(Files::read(path, 100), nonsense);

            ASSERT_TRUE(QFile::remove(path) && (!wasThere || QDir().rename(sound, path)));
            EXPECT_EQ(absentIn(openServices()), QStringList());
        }
    }
}

TEST_F(OpenServicesTests, keepTheDefaultPreferencesWhereTheStoredOnesAreDamaged)
{
    productivity.upsertSnippet(snippetOf(u"Thanks"_s, u"Thank you"_s));
    Files::write(WorkspaceStorePaths::applicationSupport().document, "{\"notes\": [");
    TestLauncher started(openServices());
    applyWorkspaceSetting(started.model(), DravlinThemePreference::dark);
    EXPECT_EQ(started.model().statusMessage(), u"Settings storage is unavailable."_s);
    EXPECT_EQ(started.model().workspacePreferences(), WorkspacePreferences());

    started.model().setScopePrefix(u"thanks"_s);
    ASSERT_TRUE(QTest::qWaitFor([&] { return !started.model().isLoading(); }, 30'000));
    EXPECT_EQ(started.model().results().value(0).id(), u"snippet:Thanks"_s);
    EXPECT_EQ(started.model().statusMessage(), u"Settings storage is unavailable."_s) << "and the snippets are there";
}
