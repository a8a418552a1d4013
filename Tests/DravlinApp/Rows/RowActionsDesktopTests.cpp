#include "Rows/LauncherRows.h"

#include "DravlinApp/Actions/TestLauncher.h"
#include "DravlinApp/ClipboardText.h"
#include "DravlinApp/Viewer.h"
#include "FileSearch/FileUsageStore.h"
#include "Search/ApplicationUsageStore.h"
#include "Support/Programs.h"
#include "Support/Testing.h"

#include <QDir>
#include <QFile>

using namespace Qt::StringLiterals;

namespace {

class RowActionsDesktopTests : public testing::Test {
protected:
    // Gives what the user reads then; nothing when the launcher hides.
    std::optional<QString> perform(LauncherAction action, const UnifiedLauncherResult& row)
    {
        using State = TestLauncher::State;
        UnifiedLauncherModel& model = m_launcher.model();
        EXPECT_TRUE(comesTrue([&] { return !model.isLoading(); })); // it ends with a word on the missing history
        model.setStatusMessage({});
        m_launcher.takeKeyboardBack();
        performAction(action, row, m_launcher);
        EXPECT_TRUE(comesTrue([&] { return m_launcher.state == State::hidden || model.statusMessage(); }));
        return model.statusMessage();
    }

    const Viewer m_viewer;
    TestLauncher m_launcher;
    const LauncherServices& m_services = m_launcher.services();
};

}

TEST_F(RowActionsDesktopTests, openApplicationsAndFilesAndRememberThat)
{
    using enum LauncherAction;
    const QString path = QDir::homePath() + "/a note.txt"_L1;
    writeFile(path, "text");
    DiscoveredFileItem file;
    file.path = path;
    file.name = u"a note.txt"_s;
    const UnifiedLauncherResult fileRow{FileSearchMatch{file}};
    DiscoveredApplication application;
    application.id = u"viewer"_s;
    application.name = u"Viewer"_s;
    application.path = QDir::homePath() + "/.local/share/applications/viewer.desktop"_L1;
    const UnifiedLauncherResult applicationRow{ApplicationSearchMatch{application}};

    const Date now = currentDate();
    EXPECT_EQ(perform(primary, applicationRow), std::nullopt);
    EXPECT_TRUE(m_viewer.hasOpened({}));
    const int boost = m_services.applicationUsage->scoreBoost(now)(application.id);
    EXPECT_GT(boost, 0);
    EXPECT_EQ(perform(primary, fileRow), std::nullopt);
    EXPECT_TRUE(m_viewer.hasOpened(path));
    const int openedOnce = m_services.fileUsage->scoreBoost(now)(path);
    EXPECT_GT(openedOnce, 0);
    EXPECT_EQ(perform(revealFile, fileRow), std::nullopt);
    EXPECT_TRUE(m_viewer.hasOpened(QDir::homePath())); // no file manager here knows how to show one file
    EXPECT_GT(m_services.fileUsage->scoreBoost(now)(path), openedOnce);

    QFile::remove(path);
    QFile::remove(application.path);
    EXPECT_EQ(perform(primary, fileRow), u"Could not open a note.txt. The file or folder doesn’t exist."_s);
    EXPECT_EQ(
        perform(revealFile, fileRow), u"Could not show a note.txt in its folder. The file or folder doesn’t exist."_s);
    EXPECT_EQ(perform(primary, applicationRow), u"Could not open Viewer. Its program isn’t installed."_s);
    EXPECT_EQ(m_services.applicationUsage->scoreBoost(now)(application.id), boost);
}

TEST_F(RowActionsDesktopTests, copyAndMark)
{
    using enum LauncherAction;
    DiscoveredFileItem file;
    file.path = u"/a/b c"_s;
    const UnifiedLauncherResult fileRow{FileSearchMatch{file}};
    const UnifiedLauncherResult utility{DeveloperUtilityResult{u"SHA-256"_s, u"ba78"_s, {}}};

    const UnifiedLauncherResult heading{SDKEmittedLauncherItem{{}, 0, {u"Heading"_s, {}, QString()}}};

    EXPECT_EQ(perform(LauncherAction::copy, utility), u"SHA-256 copied"_s);
    EXPECT_EQ(perform(primary, heading), u"This result has nothing to copy."_s);
    EXPECT_EQ(clipboardText(), "ba78");
    EXPECT_EQ(perform(copyFilePath, fileRow), u"Path copied"_s);
    EXPECT_EQ(clipboardText(), "/a/b c");
    file.path = u"/a/b\nreboot"_s;
    perform(copyFilePath, {FileSearchMatch{file}});
    EXPECT_EQ(clipboardText(), "file:///a/b%0Areboot");
    for (const QString& message : {u"Pinned"_s, u"Unpinned"_s})
        EXPECT_EQ(perform(togglePinned, fileRow), message);
    for (const QString& message : {u"Added to favorites"_s, u"Removed from favorites"_s})
        EXPECT_EQ(perform(toggleFavorite, fileRow), message);
}

TEST_F(RowActionsDesktopTests, doNothingThatTheRowLacks)
{
    DiscoveredApplication application;
    application.id = u"lacking"_s;
    DiscoveredFileItem file;
    file.path = u"/lacking"_s;
    const UnifiedLauncherResult rows[] = {{ApplicationSearchMatch{application}}, {FileSearchMatch{file}},
        {CalculationResult{u"2+2"_s, u"4"_s, {}}}, {CommandRequest()}};
    QStringList said;
    QObject::connect(&m_launcher.model(), &UnifiedLauncherModel::stateChanged, [&] {
        if (const auto status = m_launcher.model().statusMessage())
            said.append(*status);
    });
    for (const UnifiedLauncherResult& row : rows)
        performAction(LauncherAction::remove, row, m_launcher);
    perform(LauncherAction::copyFilePath, {FileSearchMatch{file}}); // answers after those before it
    EXPECT_EQ(said, QStringList{u"Path copied"_s});
}
