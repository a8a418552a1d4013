#include "Actions/CommandDispatch.h"
#include "DravlinApp/Actions/RecordTesting.h"
#include "DravlinApp/Dialogs.h"
#include "Look/FileDialog.h"

#include <QMessageBox>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

class ArchiveTransferTests : public RecordTesting {
protected:
    QDialog& askedForFile(const QString& command)
    {
        model.setStatusMessage({});
        performCommand(launcher, CommandID{command});
        auto* const dialog = launcher.window().findChildren<QFileDialog*>().last();
        dialog->findChild<QLineEdit*>(u"fileNameEdit"_s)->setText(archive);
        return *dialog;
    }
    void run(const QString& command) { askedForFile(command).accept(); }

    void exportBoth(const QString& command, const QString& said)
    {
        productivity.upsertQuicklink(quicklinkOf(u"Docs"_s, u"https://docs.example"_s));
        productivity.upsertSnippet(snippetOf(u"Thanks"_s, u"Thank you"_s));
        QFile::remove(archive);
        run(command);
        ASSERT_TRUE(launcher.says(said));
    }

    void changeArchive(const QByteArray& before, const QByteArray& after) const
    {
        Files::write(archive, Files::read(archive, 100'000).replace(before, after));
    }

    const QTemporaryDir folder;
    QString archive = folder.filePath(u"archive.json"_s);
};

}

TEST_F(ArchiveTransferTests, restoreAllUserDataOnlyWhenTheUserSaysSo)
{
    workspace.upsertNote(noteOf(u"Seeds"_s));
    workspace.setPreferences({.theme = DravlinThemePreference::dark});
    exportBoth(u"workspace.export"_s, u"Dravlin user data exported"_s);
    workspace.replaceDocument({});

    run(u"workspace.import"_s);
    const OpenDialog question(u"Replace Current Dravlin User Data?"_s);
    EXPECT_TRUE(question.text().startsWith(
        "Archive contains 1 notes, 1 Quicklinks, 1 Snippets, and 0 window layouts. Appearance: Dark. Current"_L1));
    question.cancel();
    EXPECT_EQ(model.statusMessage(), std::nullopt);
    EXPECT_EQ(rowFor(u"note: "_s).id(), u"command:notes.add"_s);

    run(u"workspace.import"_s);
    OpenDialog(u"Replace Current Dravlin User Data?"_s).press(u"Replace Current Data"_s);
    ASSERT_TRUE(launcher.says(u"Imported 1 notes, 1 Quicklinks, 1 Snippets, and 0 layouts"_s));
    EXPECT_EQ(model.workspacePreferences().theme, DravlinThemePreference::dark);
    EXPECT_EQ(model.results().first().id(), u"note:Seeds"_s);
}

TEST_F(ArchiveTransferTests, mergeOrReplaceQuicklinksAndSnippets)
{
    exportBoth(u"productivity.export"_s, u"Productivity archive exported"_s);
    productivity.deleteSnippet(u"Thanks"_s);
    productivity.upsertQuicklink(quicklinkOf(u"Docs"_s, u"https://moved.example"_s));
    rowFor(u"link: "_s);
    const auto listedTarget = [&] { return model.results().first().as<QuicklinkMatch>()->quicklink.target; };

    run(u"productivity.import"_s);
    const OpenDialog question(u"Import Quicklinks & Snippets?"_s);
    EXPECT_TRUE(question.text().startsWith("Adds: 0 quicklinks, 1 snippets. Conflicts: 1. Merge keeps"_L1));
    question.press(u"Merge Safely"_s);
    ASSERT_TRUE(launcher.says(u"Imported 1 productivity items"_s));
    EXPECT_EQ(listedTarget(), u"https://moved.example"_s);

    run(u"productivity.import"_s);
    OpenDialog(u"Import Quicklinks & Snippets?"_s).press(u"Replace All"_s);
    ASSERT_TRUE(launcher.says(u"Imported 1 productivity items"_s)) << "the snippet is there already";
    EXPECT_EQ(listedTarget(), u"https://docs.example"_s);
}

TEST_F(ArchiveTransferTests, rejectWhatWasChangedWithoutAskingAnything)
{
    struct Case {
        QString area, exported, invalid;
    };
    const Case cases[] = {
        {u"workspace"_s, u"Dravlin user data exported"_s,
            u"Import rejected: archive is invalid, unsupported, or could not be restored safely."_s},
        {u"productivity"_s, u"Productivity archive exported"_s,
            u"Import rejected: archive is invalid or unsupported."_s},
    };
    for (const auto& [area, exported, invalid] : cases) {
        exportBoth(area + ".export"_L1, exported);
        changeArchive("Thank you", "Thank yon");
        run(area + ".import"_L1);
        EXPECT_TRUE(launcher.says(u"Import rejected: archive checksum is invalid."_s));
        changeArchive("{", "[");
        run(area + ".import"_L1);
        EXPECT_TRUE(launcher.says(invalid + u" It is damaged, or another kind of file."_s));
        EXPECT_EQ(OpenDialog::titles(), QStringList());
    }
}

TEST_F(ArchiveTransferTests, keepThePreferencesWhenTheImportFails)
{
    workspace.setPreferences({.theme = DravlinThemePreference::dark});
    exportBoth(u"workspace.export"_s, u"Dravlin user data exported"_s);
    workspace.setPreferences({});
    const QString reason = preventWriting<ProductivityStore>();
    run(u"workspace.import"_s);
    OpenDialog(u"Replace Current Dravlin User Data?"_s).press(u"Replace Current Data"_s);
    EXPECT_TRUE(launcher.says(
        u"Import rejected: archive is invalid, unsupported, or could not be restored safely."_s + reason));
    EXPECT_EQ(model.workspacePreferences(), WorkspacePreferences());
}

TEST_F(ArchiveTransferTests, tellOfAnExportThatWasNotWritten)
{
    archive = u"/proc/archive.json"_s;
    run(u"workspace.export"_s);
    EXPECT_TRUE(launcher.says(u"User-data export failed. “/proc/archive.json” could not be written."_s));
    run(u"productivity.export"_s);
    EXPECT_TRUE(launcher.says(u"Export failed. “/proc/archive.json” could not be written."_s));
}

// As when the panel hides.
TEST_F(ArchiveTransferTests, canBeCalledOffWhileAskingWhetherToReplaceAFile)
{
    Files::write(archive, "mine");
    const QPointer<QDialog> dialog = &askedForFile(u"workspace.export"_s);
    QTimer::singleShot(0, [&] {
        EXPECT_TRUE(dialog->findChild<QMessageBox*>());
        dialog->reject();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    });
    dialog->accept();
    EXPECT_TRUE(QTest::qWaitFor([&] { return !dialog; }));
    EXPECT_EQ(Files::read(archive, 100), "mine");
}
