#include "Database/DatabaseConnection.h"
#include "Database/DatabaseError.h"
#include "DravlinStorage/Clipboard/ClipboardStorageTesting.h"
#include "Support/FullDisk.h"

#include <QDeadlineTimer>
#include <QDirIterator>
#include <QRandomGenerator>
#include <QUuid>

#include <csignal>
#include <fcntl.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <sys/xattr.h>
#include <thread>
#include <unistd.h>

using namespace Qt::StringLiterals;

static bool diskKeepsMarks = true;

// Stands before the system's.
extern "C" int setxattr(const char* path, const char* name, const void* value, std::size_t size, int flags) noexcept
{
    if (diskKeepsMarks)
        return int(::syscall(SYS_setxattr, path, name, value, size, flags));
    errno = ENOTSUP;
    return -1;
}

class ClipboardStorageSurvivalTests : public ClipboardStorageTesting {
protected:
    static void expectAllIsWell(const ClipboardStorage& history)
    {
        EXPECT_TRUE(history.health().isHealthy());
        for (const AttachmentHealthRecord& record : history.verifyAttachments())
            EXPECT_EQ(record.integrity, AttachmentIntegrity(AttachmentAvailable()));
    }
    static void copyTexts(ClipboardStorage& history, const QString& text)
    {
        for (int number = 0; number < 30; ++number)
            history.persist(event({ClipboardTextContent{text + u' ' + QString::number(number), {}}}));
    }
};

// Copies images until it is killed, and tells of each that is safe.
[[noreturn]] static void persistImages(const ClipboardStoragePaths& paths, int output)
{
    ClipboardStorage storage(paths);
    while (true) {
        ClipboardCaptureEvent event;
        for (int count = 0; count < 2; ++count) {
            const QByteArray data = QUuid::createUuid().toRfc4122().repeated(3000);
            event.contents.append(ClipboardImageContent{ClipboardImageFormat::png, data});
        }
        const QByteArray ids = storage.persist(event).insertedItemIDs.join(u'\n').toLatin1() + '\n';
        if (::write(output, ids.constData(), size_t(ids.size())) < 0)
            ::_exit(1);
    }
}

TEST_F(ClipboardStorageSurvivalTests, keepsWhatTwoProcessesReportedBeforeTheyWereKilled)
{
    // Not open here yet, as SQLite in the two would otherwise inherit our locks.
    const ClipboardStoragePaths paths(storage.paths().backups);
    QStringList reportedIDs;
    for (int round = 0; round < 20; ++round) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        pid_t children[2];
        for (pid_t& child : children) {
            child = fork();
            if (child == 0)
                persistImages(paths, ends[1]);
        }
        ::close(ends[1]);
        QFile reports;
        reports.open(ends[0], QIODevice::ReadOnly, QFile::AutoCloseHandle);
        QByteArray text = reports.readLine();
        std::this_thread::sleep_for(std::chrono::microseconds(QRandomGenerator::global()->bounded(20'000)));
        for (const pid_t child : children)
            kill(child, SIGKILL);
        text += reports.readAll();
        for (const pid_t child : children)
            waitpid(child, nullptr, 0);
        reportedIDs += QString::fromLatin1(text).split(u'\n', Qt::SkipEmptyParts);
    }

    EXPECT_GE(reportedIDs.size(), 40);
    ClipboardStorage survivor(paths);
    for (const QString& id : reportedIDs)
        EXPECT_TRUE(survivor.copyBackPayload(id));
    expectAllIsWell(survivor);
    EXPECT_EQ(survivor.persist(event({ClipboardTextContent{u"another"_s, {}}})).insertedItemIDs.size(), 1);
}

TEST_F(ClipboardStorageSurvivalTests, undoesWhatAFullDiskStops)
{
    persistImage("old");
    const ClipboardImageContent oldImage{ClipboardImageFormat::png, "old"};
    const ClipboardImageContent smallImage{ClipboardImageFormat::png, "small"};
    const ClipboardImageContent largeImage{ClipboardImageFormat::png, QByteArray(2'000'000, 'x')};
    const ClipboardTextContent longText{QString(2'000'000, u'x'), {}};

    withFullDisk(1'000'000, [&] {
        EXPECT_EQ(errorOf<FileError>([&] {
            storage.persist(event({oldImage, smallImage, largeImage}));
        }),
            FileError::unwritable);
        EXPECT_TRUE(errorOf<DatabaseError>([&] { storage.persist(event({oldImage, smallImage, longText})); }));
    });
    EXPECT_EQ(storage.search({}).size(), 1);
    EXPECT_EQ(storage.cleanupOrphanFiles(), OrphanCleanupResult({}));
    expectAllIsWell(storage);
    EXPECT_EQ(storage.persist(event({smallImage, largeImage, longText})).insertedItemIDs.size(), 3);
}

// A limit on the size of files is a mere failure to SQLite; one on its pages is what a full disk is.
TEST_F(ClipboardStorageSurvivalTests, tellsWhyTheDatabaseCannotBeWritten)
{
    const std::pair<const char*, DatabaseError> cases[] = {
        {"PRAGMA max_page_count = 1", DatabaseError::diskFull},
        {"PRAGMA query_only = ON", DatabaseError::readOnly},
    };
    persistImage("image");
    for (const auto& [limit, expected] : cases) {
        DatabaseConnection connection(storage.paths().database);
        connection.executeScript(limit);
        EXPECT_EQ(errorOf<DatabaseError>([&] {
            const DatabaseTransaction transaction(connection, DatabaseTransaction::Kind::write);
            connection.execute("UPDATE clipboard_items SET normalized_text = hex(zeroblob(1000000))");
        }),
            expected);
    }
    expectAllIsWell(storage);
}

// Neither in the database nor in its journal, which a backup of the home folder takes along. This looks for two words
// in a row, since a single one can outlast its text in the free room of the index.
TEST_F(ClipboardStorageSurvivalTests, leavesNoDeletedTextOnTheDisk)
{
    const auto isOnDisk = [this](const QByteArray& text) {
        QDirIterator files(storage.paths().root, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
        while (files.hasNext()) {
            if (Files::read(files.next(), 100'000'000).contains(text))
                return true;
        }
        return false;
    };
    const auto persist = [this](const QString& text) {
        return storage.persist(event({ClipboardTextContent{text, {}}})).insertedItemIDs.first();
    };
    for (int number = 0; number < 300; ++number)
        persist(u"filler %1 "_s.arg(number).repeated(20));
    const QString first = persist(u"wisteria grows "_s + QString(10'000, u'x')); // more than one page
    const QString second = persist(u"magnolia grows"_s);
    ASSERT_TRUE(isOnDisk("wisteria grows") && isOnDisk("magnolia grows"));

    storage.deleteItem(first);
    EXPECT_FALSE(isOnDisk("wisteria grows"));
    EXPECT_TRUE(isOnDisk("magnolia grows"));

    // While somebody reads the journal it has to stay, but not for longer.
    DatabaseConnection other(storage.paths().database);
    std::optional<DatabaseTransaction> reading(std::in_place, other, DatabaseTransaction::Kind::read);
    other.first<qint64>("SELECT COUNT(*) FROM clipboard_items");
    persist(u"next"_s);
    EXPECT_EQ(storage.deleteItem(second).deletedItemCount, 1);
    reading.reset();
    persist(u"last"_s);
    EXPECT_FALSE(isOnDisk("magnolia grows"));
    expectAllIsWell(storage);
}

// The likely way to wipe it. The next copies go into a new one.
TEST_F(ClipboardStorageSurvivalTests, goesOnWhenItsFilesAreDeleted)
{
    persistImage("old");
    for (const QString& deleted : {storage.paths().root, QFileInfo(storage.paths().database).path()}) {
        QDir(deleted).removeRecursively();
        EXPECT_TRUE(storage.search({}).isEmpty());
        QDir(deleted).removeRecursively();
        const QString id = persistImage("new");
        EXPECT_EQ(ClipboardStorage(storage.paths()).search({}).value(0).id, id);
        EXPECT_EQ(storage.search({}).size(), 1);
        expectAllIsWell(storage);
    }
}

// Such as by somebody who then tries another one in its place.
TEST_F(ClipboardStorageSurvivalTests, losesNothingOfADatabaseThatIsRenamed)
{
    const QString place = storage.paths().database, aside = place + u"-aside"_s;
    copyTexts(storage, u"former"_s);
    ASSERT_EQ(std::rename(qPrintable(place), qPrintable(aside)), 0);
    EXPECT_TRUE(storage.search({}).isEmpty());
    ASSERT_EQ(std::rename(qPrintable(aside), qPrintable(place)), 0);
    EXPECT_EQ(storage.search({}).size(), 30);
    expectAllIsWell(storage);
}

// By a file manager, a backup or a sync, and perhaps with a journal of its own. SQLite finds a journal by its name
// alone, and would play the former one into it.
TEST_F(ClipboardStorageSurvivalTests, takesAHistoryThatIsPutInItsPlace)
{
    const auto put = [](const QString& copied, const QString& place) {
        const QString copy = place + u"-copy"_s;
        EXPECT_TRUE(QFile::copy(copied, copy));
        EXPECT_EQ(std::rename(qPrintable(copy), qPrintable(place)), 0);
    };
    ClipboardStorage other(ClipboardStoragePaths(storage.paths().backups));
    const QString from = other.paths().database, to = storage.paths().database;
    copyTexts(other, u"other"_s);
    copyTexts(storage, u"former"_s);
    put(from, to);
    put(from + u"-wal"_s, to + u"-wal"_s);
    EXPECT_EQ(storage.search({.text = u"other"_s}).size(), 30);
    copyTexts(storage, u"later"_s);
    put(to + u"-wal"_s, to + u"-wal"_s); // as a sync does it where the database itself hasn't changed
    EXPECT_EQ(storage.health().itemCount, 60);
    expectAllIsWell(storage);

    // Many servers keep no marks on files.
    for (const QString& journal : {to + u"-wal"_s, to + u"-shm"_s})
        ::removexattr(qPrintable(journal), "user.dravlin.database");
    ASSERT_TRUE(DatabaseConnection(from).emptyJournal());
    copyTexts(storage, u"latest"_s);
    put(from, to);
    EXPECT_EQ(storage.search({}).size(), 30);
    expectAllIsWell(storage);

    // The process that had the former one open may be killed before it sees the other one.
    for (const bool isMarked : {true, false}) {
        const ClipboardStoragePaths killed(storage.paths().root + (isMarked ? u"/marked"_s : u"/unmarked"_s));
        const pid_t child = fork();
        if (child == 0) {
            diskKeepsMarks = isMarked;
            ClipboardStorage history(killed);
            copyTexts(history, u"former"_s);
            ::_exit(0);
        }
        waitpid(child, nullptr, 0);
        put(from, killed.database);
        ClipboardStorage next(killed);
        EXPECT_EQ(next.search({.text = u"other"_s}).size(), 30);
        copyTexts(next, u"later"_s);
        EXPECT_EQ(next.health().itemCount, 60);
        expectAllIsWell(next);
    }
}

// The memory that SQLite shares between the users of a database ends at each computer.
TEST_F(ClipboardStorageSurvivalTests, leavesAHistoryToTheComputerThatHasItOpen)
{
    const ClipboardStoragePaths paths(storage.paths().backups);
    ClipboardStorage(paths).health();
    {
        const Descriptor another(
            ::open(qPrintable(QFileInfo(paths.database).path() + u"/.computer"_s), O_RDWR | O_CLOEXEC));
        struct flock held = {.l_type = F_RDLCK, .l_whence = SEEK_SET, .l_start = 1LL << 40, .l_len = 1, .l_pid = 0};
        ASSERT_EQ(::fcntl(another.get(), F_OFD_SETLK, &held), 0);
        EXPECT_EQ(errorOf<DatabaseError>([&] { ClipboardStorage{paths}; }), DatabaseError::busy);
    }
    const ClipboardStorage first(paths), second(paths);
    EXPECT_TRUE(second.health().isHealthy());
}

TEST_F(ClipboardStorageSurvivalTests, leavesAloneWhatItCannotOpen)
{
    // Not even the superuser may write there.
    EXPECT_EQ(errorOf<FileError>([] { ClipboardStorage(ClipboardStoragePaths(u"/proc/clipboard"_s)); }),
        FileError::unwritable);

    const ClipboardStoragePaths damaged(storage.paths().backups);
    damaged.prepareDirectories();
    const QByteArray contents = QByteArray("no database").repeated(1000);
    Files::write(damaged.database, contents);
    EXPECT_EQ(errorOf<DatabaseError>([&] { ClipboardStorage{damaged}; }), DatabaseError::damaged);
    EXPECT_EQ(Files::read(damaged.database, contents.size()), contents);
}

// SQLite would do so at one of the next copies, and a hard disk take half a minute for it.
TEST_F(ClipboardStorageSurvivalTests, movesCopiesFromTheJournalOnceNobodyCopies)
{
    copyTexts(storage, u"sought"_s);
    const auto isMoved = [&] { return Files::read(storage.paths().database, 1 << 24).contains("sought 29"); };
    EXPECT_FALSE(isMoved());
    const QDeadlineTimer patience(std::chrono::minutes(1));
    while (!isMoved() && !patience.hasExpired())
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_TRUE(isMoved());
}

// Dravlin's start waits for it.
TEST_F(ClipboardStorageSurvivalTests, givesUpSoonOnADatabaseThatAnotherProgramKeepsToItself)
{
    DatabaseConnection other(storage.paths().backups + u"/dravlin.sqlite"_s);
    other.executeScript("PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; CREATE TABLE things (name)");
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(errorOf<DatabaseError>([&] { SQLiteClipboardRepository{other.path()}; }), DatabaseError::busy);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
}
