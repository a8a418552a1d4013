#include "Applications/InstalledApplications.h"
#include "Base/Files.h"
#include "Support/Programs.h"
#include "Support/Testing.h"

#include <QDir>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <csignal>

using namespace Qt::StringLiterals;

namespace {

struct Ending {
    int status;
    QString output;
    QString errors;

    bool operator==(const Ending&) const = default;
};

void PrintTo(const Ending& ending, std::ostream* out)
{
    *out << ending.status << ", output: " << ending.output.toStdString() << ", errors: " << ending.errors.toStdString();
}

// A shell command, in which the program is called Dravlin and $FOLDER is the folder.
Ending endingOf(const QString& command, const QTemporaryDir& folder = QTemporaryDir())
{
    QProcess shell;
    shell.start(u"sh"_s, {u"-c"_s, u"PATH=$DRAVLIN_PROGRAMS:$PATH FOLDER=$1; "_s + command, u"sh"_s, folder.path()});
    EXPECT_TRUE(shell.waitForFinished(60'000)) << command.toStdString();
    return {shell.exitCode(), QString::fromUtf8(shell.readAllStandardOutput()),
        QString::fromUtf8(shell.readAllStandardError())};
}

Ending failure(const QString& line) { return {1, {}, line + u'\n'}; }

void expectPass(const Ending& ending, const QString& pattern)
{
    const bool matches = QRegularExpression(u"\\A%1.*\\n\\z"_s.arg(pattern)).match(ending.output).hasMatch();
    EXPECT_TRUE(ending.status == 0 && matches && ending.errors.isEmpty())
        << pattern.toStdString() << " ≠ " << testing::PrintToString(ending);
}

}

TEST(CommandLineDesktopTests, theFirstFlagOfTheTableCounts)
{
    ASSERT_EQ(endingOf(u"Dravlin --clipboard-exclude-app example.dravlin.chess"_s), Ending());
    const std::pair<QString, QString> cases[] = {
        {u"--m7-shortcuts-settings-smoke --acceptance-smoke"_s, u"Dravlin acceptance smoke passed: "_s},
        {u"--m7-shortcuts-settings-smoke --clipboard-monitor-smoke"_s, u"Clipboard monitor smoke passed: "_s},
        {u"--clipboard-list-excluded-apps --m7-shortcuts-settings-smoke"_s, u"M7 shortcut/settings smoke passed: "_s},
        {u"--clipboard-burst-soak --clipboard-list-excluded-apps"_s, u"example.dravlin.chess"_s},
        {u"--m9-signed-package-trust-smoke --m8-launch-at-login-status"_s, u"unavailable"_s},
        // Only the whole argument is a flag, and only with the argument that it needs.
        {u"--Acceptance-Smoke --acceptance-smoke=1 --clipboard-list-excluded-apps"_s, u"example.dravlin.chess"_s},
        {u"--clipboard-list-excluded-apps --clipboard-copy-back"_s, u"example.dravlin.chess"_s},
    };
    for (const auto& [arguments, start] : cases)
        expectPass(endingOf("Dravlin "_L1 + arguments), start);
}

TEST(CommandLineDesktopTests, aSelfCheckGetsWhatFollowsItsFlagOrIsNotRun)
{
    EXPECT_EQ(endingOf(u"Dravlin --clipboard-soak soon --clipboard-soak 1"_s),
        failure(u"Clipboard soak failed: invalidSeconds(\"soon\")"_s));

    QProcess launcher;
    launcher.start(qEnvironmentVariable("DRAVLIN_PROGRAMS") + "/Dravlin"_L1, {u"--clipboard-soak"_s});
    EXPECT_TRUE(windowComes(u"Dravlin"_s));
    launcher.terminate();
    EXPECT_TRUE(launcher.waitForFinished());
}

TEST(CommandLineDesktopTests, thePassLineIsAloneAndTheSameEverywhere)
{
    const std::pair<QString, QString> cases[] = {
        {u"localedef -i de_DE -f UTF-8 $FOLDER/de_DE.UTF-8 && "
         "LOCPATH=$FOLDER LC_ALL=de_DE.UTF-8 Dravlin --clipboard-capture-smoke"_s,
            uR"(Clipboard capture smoke passed: .* p95 \d+\.\d{3} ms\.)"_s},
        // Qt warns of each of these.
        {u"env -u DISPLAY Dravlin --acceptance-smoke"_s, u"Dravlin acceptance smoke passed: "_s},
        {u"DISPLAY=:no-display LC_ALL=C Dravlin --acceptance-smoke"_s, u"Dravlin acceptance smoke passed: "_s},
    };
    for (const auto& [command, line] : cases)
        expectPass(endingOf(command), line);
}

TEST(CommandLineDesktopTests, aFailureIsOneLineAndLeavesNoFolder)
{
    // A user's own entry hides the system's.
    const QTemporaryDir data;
    Files::createFolder(data.filePath(u"applications"_s));
    int listedCount = 0;
    for (const InstalledApplication& application : InstalledApplications::all()) {
        if (application.isListed && ++listedCount > 4)
            Files::write(data.filePath(u"applications/%1.desktop"_s.arg(application.identifier)),
                "[Desktop Entry]\nHidden=true\n");
    }
    EXPECT_EQ(endingOf(u"XDG_DATA_HOME=$FOLDER Dravlin --m2-app-search-smoke"_s, data),
        failure(u"M2 app-search smoke failed: tooFewApplications(4)"_s));

    // Folders can still be made, but no file can be written.
    const QTemporaryDir caches;
    EXPECT_EQ(endingOf(u"trap '' XFSZ; ulimit -f 0; XDG_CACHE_HOME=$FOLDER Dravlin --m2-file-search-smoke"_s, caches),
        failure(u"M2 file-search smoke failed: Local file-search acceptance fixture could not be created."_s));
    const QDir ours(caches.filePath(u"com.quenzel.dravlin"_s));
    EXPECT_TRUE(ours.exists() && ours.isEmpty());
}

TEST(CommandLineDesktopTests, aSelfCheckThatSomebodyEndsLeavesNoFiles)
{
    // Its history may still make an empty folder anew before the program is gone.
    EXPECT_EQ(endingOf(u"export TMPDIR=$FOLDER; Dravlin --clipboard-soak 60 & "
                       "until find $FOLDER -type f | grep -q .; do sleep 0.01; done; kill $!; wait $!; "
                       "status=$?; find $FOLDER -type f; exit $status"_s),
        (Ending{128 + SIGTERM, {}, {}}));
}

TEST(CommandLineDesktopTests, aLinkInPlaceOfAFixtureFolderIsNotFollowed)
{
    const QTemporaryDir caches;
    const QTemporaryDir documents;
    Files::write(documents.filePath(u"Letter 4827.txt"_s), "Dear");
    const QString link = caches.filePath(u"com.quenzel.dravlin/file-search-acceptance"_s);
    Files::createFolder(QFileInfo(link).path());
    ASSERT_TRUE(QFile::link(documents.path(), link));

    expectPass(endingOf(u"XDG_CACHE_HOME=$FOLDER Dravlin --m2-file-search-smoke"_s, caches),
        u"M2 file-search smoke passed: 1 matches; "_s);
    EXPECT_EQ(QDir(documents.path()).entryList(QDir::Files), QStringList{u"Letter 4827.txt"_s});
    EXPECT_FALSE(QFileInfo::exists(link));
}
