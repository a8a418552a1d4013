#include "Settings/DravlinSettingsController.h"

#include "Applications/Launch.h"
#include "DravlinApp/Actions/RecordTesting.h"
#include "DravlinApp/OpenPage.h"
#include "FileSearch/FileSearchLocationStore.h"
#include "Integrations/LaunchAtLoginService.h"
#include "Launcher/PreferenceChanges.h"

#include <QScrollBar>

using namespace Qt::StringLiterals;
using Tab = DravlinSettingsController::Tab;

namespace {

struct TestBackend final : LaunchAtLoginBackend {
    LaunchAtLoginState state = LaunchAtLoginState::enabled;
    bool fails = false;

    LaunchAtLoginState status() const override { return state; }
    void add() override { change(LaunchAtLoginState::enabled); }
    void remove() override { change(LaunchAtLoginState::disabled); }
    void openSystemSettings() override { throw Error(LaunchError::noApplication, {u"settings"_s}); }

private:
    void change(LaunchAtLoginState to)
    {
        if (fails)
            throw Error(FileError::unwritable, {u"the entry"_s});
        state = to;
    }
};

class DravlinSettingsControllerTests : public RecordTesting {
protected:
    // What stands on the page, as one text.
    QString text() const
    {
        QStringList texts;
        for (const QLabel* const label : window.findChildren<QLabel*>())
            texts.append(label->text());
        return texts.join(u'\n');
    }

    const std::shared_ptr<TestBackend> login = std::make_shared<TestBackend>();
    LaunchAtLoginService service{login, u"test.settings"_s, [] { return true; }};
    QStringList performed;
    DravlinSettingsController window{
        model, service, [this](const CommandID& command) { performed.append(command.rawValue); }};
    const OpenPage page{window};
};

}

TEST_F(DravlinSettingsControllerTests, agreesWithTheLauncherWhicheverMakesAChange)
{
    replaceWorkspacePreferences(model, {.theme = DravlinThemePreference::dark, .launcherOpacity = 0.72});
    window.show(Tab::permissions);
    EXPECT_EQ(window.findChild<QTabWidget*>()->currentIndex(), int(Tab::permissions));
    EXPECT_EQ(page.control<QComboBox>(u"Theme"_s).currentText(), u"Dark"_s);
    EXPECT_TRUE(text().contains(u"72%"_s));

    applyWorkspaceSetting(model, DravlinAccentPreference::green);
    EXPECT_EQ(page.control<QComboBox>(u"Accent"_s).currentText(), u"Green"_s);
    page.control<QCheckBox>(u"Show result type badges"_s).click();
    page.control<QSlider>(u"Launcher opacity"_s).triggerAction(QSlider::SliderSingleStepAdd);
    // As assistive tools do.
    page.control<QCheckBox>(u"Confirm destructive deletes"_s).toggle();
    page.control<QSlider>(u"Launcher opacity"_s).setValue(80);
    EXPECT_EQ(model.workspacePreferences(),
        (WorkspacePreferences{.theme = DravlinThemePreference::dark,
            .accent = DravlinAccentPreference::green,
            .showResultTypeBadges = false,
            .confirmDestructiveActions = false,
            .launcherOpacity = 0.8}));
    EXPECT_TRUE(launcher.says(u"Settings updated"_s));
}

TEST_F(DravlinSettingsControllerTests, theKeysGoOnFromASliderThatWasClicked)
{
    window.show(Tab::appearance);
    page.control<QComboBox>(u"Result density"_s).setFocus();
    auto& slider = page.control<QSlider>(u"Launcher opacity"_s);
    QTest::mouseClick(&slider, Qt::LeftButton);
    const int clicked = slider.value();
    QTest::keyClick(window.focusWidget(), Qt::Key_Left);
    EXPECT_EQ(slider.value(), clicked - 1);
}

TEST_F(DravlinSettingsControllerTests, aLongPageScrollsByKeysAtOnce)
{
    window.show(Tab::shortcuts);
    QTest::keyClick(window.focusWidget(), Qt::Key_PageDown);
    const QWidget* const shown = window.findChild<QTabWidget*>()->currentWidget();
    EXPECT_GT(qobject_cast<const QAbstractScrollArea*>(shown)->verticalScrollBar()->value(), 0);
}

TEST_F(DravlinSettingsControllerTests, tabReachesEachKeyForAScreenReader)
{
    window.show(Tab::shortcuts);
    for (const QString& key : {u"Open / Hide Launcher, Alt+Space. Open Dravlin from anywhere."_s,
             u"Dictation, Alt+Shift+D. Open on-device Dictation directly."_s}) {
        QTest::keyClick(window.focusWidget(), Qt::Key_Tab);
        EXPECT_EQ(window.focusWidget()->accessibleName(), key);
    }
}

TEST_F(DravlinSettingsControllerTests, aControlGoesBackWhenItsChangeIsNotSaved)
{
    window.show(Tab::general);
    auto& box = page.control<QCheckBox>(u"Confirm destructive deletes"_s);
    const QString reason = preventWriting<WorkspaceStore>();
    box.click();
    EXPECT_TRUE(page.says(u"Settings could not be saved."_s + reason));
    EXPECT_TRUE(box.isChecked());

    box.click();
    window.close(); // so the launcher has to tell
    launcher.dismiss();
    ASSERT_TRUE(launcher.says(u"Settings could not be saved."_s + reason));
    launcher.show();
    EXPECT_TRUE(launcher.says(u"Settings could not be saved."_s + reason));

    TestLauncher withoutStore;
    DravlinSettingsController other(withoutStore.model(), service, {});
    const OpenPage otherPage(other);
    other.show(Tab::general);
    otherPage.control<QCheckBox>(u"Confirm destructive deletes"_s).click();
    EXPECT_TRUE(otherPage.control<QCheckBox>(u"Confirm destructive deletes"_s).isChecked());
    EXPECT_FALSE(otherPage.status().isEmpty());
}

TEST_F(DravlinSettingsControllerTests, showsWhetherTheDesktopStartsDravlin)
{
    using enum LaunchAtLoginState;
    auto& box = page.control<QCheckBox>(u"Launch Dravlin at login"_s);
    const auto expectShown = [&](Qt::CheckState checkState, const QString& sentence) {
        EXPECT_EQ(box.checkState(), checkState) << sentence.toStdString();
        EXPECT_TRUE(text().contains(sentence)) << sentence.toStdString();
    };
    window.show(Tab::general);
    expectShown(Qt::Checked, u"On — Dravlin will start automatically after you sign in."_s);
    box.click();
    EXPECT_EQ(login->state, disabled);
    expectShown(Qt::Unchecked, u"Off — Dravlin will only run when you open it."_s);
    login->fails = true;
    box.click();
    expectShown(Qt::Unchecked, u"Couldn’t update Launch at Login. Review Startup Settings and try again."_s);

    login->state = requiresApproval;
    window.show(Tab::general);
    expectShown(Qt::PartiallyChecked, u"Needs approval — allow Dravlin in Startup Settings."_s);
    page.button(u"Open Startup Settings…"_s).click();
    EXPECT_TRUE(page.says(u"The Settings app could not be located."_s));
    login->fails = false;
    box.click();
    EXPECT_EQ(login->state, enabled);
    expectShown(Qt::Checked, u"On — Dravlin will start automatically after you sign in."_s);

    login->state = unavailable;
    window.show(Tab::general);
    expectShown(Qt::Unchecked, u"Launch at login is unavailable for this copy of Dravlin."_s);
    EXPECT_FALSE(box.isEnabled());
}

TEST_F(DravlinSettingsControllerTests, givesEachStateANameForAScreenReader)
{
    window.show(Tab::permissions);
    for (const QString& name :
        {u"Launch at login status"_s, u"Calendar permission status"_s, u"Permission status summary"_s}) {
        const auto* const text = page.control<QWidget>(name).findChild<QLabel*>();
        EXPECT_TRUE(QTest::qWaitFor([&] { return !text->text().isEmpty(); })) << name.toStdString();
    }
}

TEST_F(DravlinSettingsControllerTests, removesTheSelectedSearchLocationUnlessItIsAutomatic)
{
    FileSearchLocationStore store;
    const QDir home = QDir::home();
    for (const QString& folder : {u"Projects"_s, u"letters"_s, u"music"_s}) {
        ASSERT_TRUE(home.mkpath(folder));
        store.add(home.filePath(folder));
    }
    window.show(Tab::clipboardFiles);
    const auto lists = [&](const QStringList& names) {
        return QTest::qWaitFor([&] { return page.column(0) == names; });
    };
    ASSERT_TRUE(lists({u"Projects"_s, u"letters"_s, u"music"_s}));
    page.table().selectRow(0);
    EXPECT_FALSE(page.button(u"Automatic"_s).isEnabled());
    page.table().selectRow(1);
    page.button(u"Remove"_s).click();
    EXPECT_FALSE(page.button(u"Remove"_s).isEnabled()) << "as long as the index is built anew";
    EXPECT_TRUE(page.says(u"Search location removed"_s));
    EXPECT_TRUE(lists({u"Projects"_s, u"music"_s}));
}

TEST_F(DravlinSettingsControllerTests, leadsToWhatNeedsAnAccess)
{
    window.show(Tab::permissions);
    // There is neither a display nor a bus here.
    EXPECT_TRUE(QTest::qWaitFor([this] { return text().contains(u"Status: Not allowed"_s); }, 30'000));
    for (const QString& title : {u"Open Screen Context…"_s, u"Open Calendar…"_s, u"Open Update Center"_s})
        page.button(title).click();
    EXPECT_EQ(performed, QStringList({u"ai.screen-context.hot-key"_s, u"calendar.open"_s, u"updates.open"_s}));
}
