#include "Shell/OpenServices.h"

#include "Actions/CommandDispatch.h"
#include "DravlinApp/Actions/RecordTesting.h"
#include "DravlinApp/Dialogs.h"
#include "Launcher/PreferenceChanges.h"
#include "Look/Palette.h"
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

TEST_F(OpenServicesTests, leaveADamagedDocumentAloneAndSayThatItsAreaIsUnavailable)
{
    productivity.upsertSnippet(snippetOf(u"Thanks"_s, u"Thank you"_s));
    const QString document = WorkspaceStorePaths::applicationSupport().document;
    Files::write(document, "{\"notes\": [");
    TestLauncher started(openServices());

    const std::pair<QString, QString> commands[] = {{u"notes.add"_s, u"Notes storage is unavailable."_s},
        {u"workspace.export"_s, u"User-data export is unavailable."_s},
        {u"workspace.import"_s, u"User-data import is unavailable."_s}};
    for (const auto& [command, said] : commands) {
        performCommand(started, CommandID{command});
        EXPECT_EQ(started.model().statusMessage(), said);
    }
    EXPECT_EQ(OpenDialog::titles(), QStringList());
    applyWorkspaceSetting(started.model(), DravlinThemePreference::dark);
    EXPECT_EQ(started.model().statusMessage(), u"Settings storage is unavailable."_s);
    EXPECT_EQ(started.model().workspacePreferences(), WorkspacePreferences());
    started.model().setScopePrefix(u"note: seeds"_s);
    EXPECT_TRUE(started.says(u"Notes storage is unavailable."_s));

    started.model().setScopePrefix(u"thanks"_s);
    ASSERT_TRUE(QTest::qWaitFor([&] { return !started.model().isLoading(); }, 30'000));
    EXPECT_EQ(started.model().results().value(0).id(), u"snippet:Thanks"_s);
    EXPECT_EQ(started.model().statusMessage(), std::nullopt);
    EXPECT_EQ(Files::read(document, 100), "{\"notes\": [");
}
