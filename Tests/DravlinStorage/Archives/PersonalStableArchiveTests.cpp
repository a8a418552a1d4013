#include "Archives/PersonalStableArchiveCoordinator.h"

#include "Archives/PersonalStableArchiveFolder.h"
#include "Clipboard/ClipboardStorage.h"
#include "Database/DatabaseConnection.h"
#include "DravlinStorage/Documents/DocumentTesting.h"
#include "Support/FullDisk.h"

#include <QDir>

#include <filesystem>
#include <sys/stat.h>

using Coordinator = PersonalStableArchiveCoordinator;
using Manifest = PersonalStableArchiveManifest;

class PersonalStableArchiveTests : public DocumentTesting {
protected:
    PersonalStableArchiveTests()
    {
        clipboard->persist({1, longAgo, {}, {ClipboardTextContent{u"copied"_s, {}}}, 0});
        imageID = clipboard->persist({2, longAgo, {}, {ClipboardImageContent{ClipboardImageFormat::png, "image"}}, 0})
                      .insertedItemIDs.first();
        workspace->replaceDocument({1, many(3, note({})), {.theme = DravlinThemePreference::dark}, {}});
        productivity->replaceDocument({1, many(4, quicklink({})), many(5, snippet({})), {}});
        layouts->replaceDocument({1, many(6, layout({})), {}});
        created = coordinator.createBackup(original, longAgo);
        copyAfresh();
    }

    // Tests spoil the copy.
    void copyAfresh() const
    {
        namespace files = std::filesystem;
        files::remove_all(archive.toStdString());
        files::copy(original.toStdString(), archive.toStdString(), files::copy_options::recursive);
    }
    QString inside(const QString& relativePath) const { return archive + u'/' + relativePath; }
    Manifest manifest() const { return Json::decode<Manifest>(contentsOf(inside(u"manifest.json"_s))); }
    void setManifest(const Manifest& changed) const { Files::write(inside(u"manifest.json"_s), Json::encode(changed)); }
    void listWhatIsThere() const
    {
        Manifest changed = manifest();
        changed.files = PersonalStableArchiveFolder::collectFileEntries(archive);
        setManifest(changed);
    }

    static QString faultOf(const QString& folder)
    {
        return failureOf([&] { Coordinator::validateArchive(folder); });
    }
    QString faultOfRestoring() const
    {
        return failureOf([this] { Coordinator::restoreToFreshRoots(archive, roots); });
    }
    QStringList namesIn(const QString& folder) const
    {
        return QDir(path(folder)).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
    }

    const std::shared_ptr<ClipboardStorage> clipboard =
        std::make_shared<ClipboardStorage>(ClipboardStoragePaths(path(u"clipboard"_s)));
    const Coordinator coordinator{clipboard, workspace, productivity, layouts};
    const QString original = path(u"backups/first"_s);
    const QString archive = path(u"copy"_s);
    const QString database = u"Clipboard/Database/dravlin.sqlite"_s;
    const QString userData = u"UserData/dravlin-user-data.json"_s;
    const PersonalStableRestoreRoots roots = {
        path(u"new/clipboard"_s), path(u"new/workspace"_s), path(u"new/productivity"_s), path(u"new/layouts"_s)};
    QString imageID;
    PersonalStableArchiveValidation created;
};

TEST_F(PersonalStableArchiveTests, restoresWhatItBackedUp)
{
    const QList<PersonalStableArchiveFile> files = manifest().files;
    ASSERT_EQ(files.size(), 3);
    EXPECT_TRUE(files[0].relativePath.startsWith("Clipboard/Attachments/"_L1));
    EXPECT_EQ(files[0].sha256, u"6105d6cc76af400325e94d588ce511be5bfdbb73b437dc51eca43917d7a43e3d"_s);
    EXPECT_EQ(files[1].relativePath, database);
    EXPECT_EQ(files[2].relativePath, userData);
    EXPECT_EQ(manifest().createdAt, longAgo);
    EXPECT_EQ(created, PersonalStableArchiveValidation(3, 5 + files[1].byteSize + files[2].byteSize, 10));
    EXPECT_EQ(Coordinator::validateArchive(archive + u'/'), created);

    Files::createFolder(roots.workspaceRoot);
    EXPECT_EQ(Coordinator::restoreToFreshRoots(archive, roots), PersonalStableRestoreResult(2, 1, 3, 4, 5, 6));
    const WorkspaceDocument restored = WorkspaceStore(WorkspaceStorePaths(roots.workspaceRoot)).snapshot();
    EXPECT_EQ(restored.notes, workspace->snapshot().notes);
    EXPECT_EQ(restored.preferences, workspace->snapshot().preferences);
    EXPECT_EQ(ClipboardStorage(ClipboardStoragePaths(roots.clipboardRoot)).copyBackPayload(imageID),
        clipboard->copyBackPayload(imageID));
    EXPECT_EQ(Coordinator::validateArchive(archive), created) << "the archive is only read";
}

TEST_F(PersonalStableArchiveTests, leavesNothingOfABackupThatFails)
{
    Files::createFolder(path(u"backups/empty"_s));
    EXPECT_EQ(
        failureOf([this] { coordinator.createBackup(path(u"backups/empty"_s), longAgo); }), u"destinationExists"_s);
    EXPECT_EQ(namesIn(u"clipboard/Backups"_s).size(), 1);

    // There is room for the history, but not for the notes.
    workspace->replaceDocument({1, many(10, note({}, bytes(200'000))), {}, {}});
    const auto backUp = [this] { coordinator.createBackup(path(u"backups/second"_s), longAgo); };
    EXPECT_TRUE(withFullDisk(1'000'000, [&] { return failureOf(backUp); }).contains(userData));
    EXPECT_EQ(namesIn(u"backups"_s), QStringList({u"empty"_s, u"first"_s}));
}

TEST_F(PersonalStableArchiveTests, noticesEveryChangeToTheFolder)
{
    const QString file = inside(userData), list = inside(u"manifest.json"_s);
    const auto turnIntoLink = [this](const QString& name) {
        QFile::remove(inside(name));
        QFile::link(original + u'/' + name, inside(name));
    };
    const std::pair<std::function<void()>, QString> cases[] = {
        {[&] { Files::write(file, contentsOf(file).replace("Note", "Nose")); },
            uR"(checksumMismatch("%1"))"_s.arg(userData)},
        {[&] { Files::write(file, contentsOf(file) + ' '); }, uR"(sizeMismatch("%1"))"_s.arg(userData)},
        {[&] { QFile::resize(file, 536'870'913); }, u"archiveTooLarge"_s},
        {[&] { QFile::remove(file); }, u"corruptManifest"_s},
        {[&] { Files::write(inside(u".hidden"_s), QByteArray()); }, u"corruptManifest"_s},
        {[&] { Files::write(inside(u"UserData/manifest.json"_s), QByteArray()); }, u"corruptManifest"_s},
        {[&] { Files::createFolder(inside(u"empty/inner"_s)); }, {}},
        {[&] { turnIntoLink(userData); }, uR"(symlinkRejected("%1"))"_s.arg(userData)},
        {[&] { QFile::link(original, inside(u"folder"_s)); }, uR"(symlinkRejected("folder"))"_s},
        {[&] { mkfifo(qPrintable(inside(u"pipe"_s)), 0600); }, uR"(unsafePath("pipe"))"_s},
        {[&] { turnIntoLink(u"manifest.json"_s); }, uR"(symlinkRejected("manifest.json"))"_s},
        {[&] { QFile::remove(list); }, u"manifestMissing"_s},
        {[&] { QFile::remove(list), Files::createFolder(list); }, u"corruptManifest"_s},
        {[&] { Files::write(list, "{}"); }, u"corruptManifest"_s},
        {[&] { Files::write(list, contentsOf(list).leftJustified(2'097'152)); }, {}},
        {[&] { Files::write(list, contentsOf(list).leftJustified(2'097'153)); }, u"archiveTooLarge"_s},
    };
    for (const auto& change : cases) {
        copyAfresh();
        change.first();
        EXPECT_EQ(faultOf(archive), change.second) << "case " << &change - cases;
    }

    QFile::link(path(u"backups"_s), path(u"linked"_s));
    EXPECT_EQ(faultOf(path(u"linked/first"_s)), uR"(symlinkRejected("archive-root"))"_s);
}

TEST_F(PersonalStableArchiveTests, believesNothingThatAManifestSays)
{
    const std::pair<void (*)(Manifest&), QString> cases[] = {
        {[](auto& list) { list.formatVersion = 2; }, u"unsupportedFormatVersion(2)"_s},
        {[](auto& list) { list.clipboardSchemaVersion = 11; }, u"unsupportedClipboardSchemaVersion(11)"_s},
        {[](auto& list) { list.clipboardSchemaVersion = 9; }, {}},
        {[](auto& list) { list.userDataArchiveFormatVersion = 0; }, u"unsupportedUserDataArchiveFormatVersion(0)"_s},
        {[](auto& list) { list.files.resize(8193); }, u"tooManyFiles"_s},
        {[](auto& list) { list.files[0].byteSize = -1; }, u"corruptManifest"_s},
        {[](auto& list) { list.files[0].sha256 = list.files[0].sha256.toUpper(); }, u"corruptManifest"_s},
        {[](auto& list) { list.files.append(list.files.first()); }, u"corruptManifest"_s},
    };
    const Manifest sound = manifest();
    for (const auto& [change, fault] : cases) {
        Manifest changed = sound;
        change(changed);
        setManifest(changed);
        EXPECT_EQ(faultOf(archive), fault);
    }
    for (const QString& unsafe : {u""_s, u"../x"_s, u"/x"_s, u"~/x"_s, u"a//b"_s, u"a/./b"_s, u"a/"_s, u"a\\b"_s}) {
        Manifest changed = sound;
        changed.files[0].relativePath = unsafe;
        setManifest(changed);
        EXPECT_EQ(faultOf(archive), Error(PersonalStableArchiveError::unsafePath, {unsafe}).name());
    }
}

TEST_F(PersonalStableArchiveTests, holdsUpTo8192Files)
{
    const auto addFile = [this](int number) { QFile(inside(QString::number(number))).open(QIODevice::WriteOnly); };
    for (int count = 3; count < 8192; ++count)
        addFile(count);
    listWhatIsThere();
    EXPECT_EQ(Coordinator::validateArchive(archive).fileCount, 8192);
    addFile(8192);
    EXPECT_EQ(failureOf([this] { listWhatIsThere(); }), u"tooManyFiles"_s);
}

TEST_F(PersonalStableArchiveTests, restoresOverNothing)
{
    Files::createFolder(roots.windowLayoutRoot);
    Files::write(roots.windowLayoutRoot + "/.hidden"_L1, QByteArray());
    EXPECT_EQ(faultOfRestoring(), uR"(nonEmptyRestoreTarget("layouts"))"_s);
    Files::write(roots.productivityRoot, QByteArray());
    EXPECT_EQ(faultOfRestoring(), uR"(nonEmptyRestoreTarget("productivity"))"_s);
    QFile::link(path(u"nowhere"_s), roots.workspaceRoot);
    EXPECT_EQ(faultOfRestoring(), uR"(symlinkRejected("workspace"))"_s);
    QFile::remove(inside(userData));
    EXPECT_EQ(faultOfRestoring(), u"corruptManifest"_s);
    EXPECT_FALSE(QFile::exists(roots.clipboardRoot));
}

TEST_F(PersonalStableArchiveTests, looksIntoTheHistoryEvenWhereTheManifestFits)
{
    Files::write(inside(manifest().files.first().relativePath), "other");
    listWhatIsThere();
    EXPECT_EQ(faultOfRestoring(), u"restoredAttachmentUnavailable"_s);

    QDir(roots.clipboardRoot).removeRecursively();
    DatabaseConnection(inside(database))
        .executeScript("CREATE TABLE broken (a); INSERT INTO broken VALUES (NULL); PRAGMA writable_schema = ON;"
                       "UPDATE sqlite_master SET sql = 'CREATE TABLE broken (a NOT NULL)' WHERE name = 'broken'");
    listWhatIsThere();
    EXPECT_EQ(faultOfRestoring(), u"restoredClipboardUnhealthy"_s);
}
