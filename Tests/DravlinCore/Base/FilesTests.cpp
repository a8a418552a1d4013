#include "Base/Files.h"

#include "Support/FullDisk.h"
#include "Support/Testing.h"

#include <QDir>
#include <QFileInfo>
#include <QTemporaryDir>

#include <cstddef>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <thread>
#include <unistd.h>

using namespace Qt::StringLiterals;

namespace {

// For the calling thread. Folders on the network often know none, and answer so.
void forbidPermissions()
{
    sock_filter filter[] = {
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, __NR_fchmod, 0, 1),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EPERM),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
    };
    const sock_fprog program{std::size(filter), filter};
    ASSERT_EQ(prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0), 0);
    ASSERT_EQ(prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program), 0);
    ASSERT_NE(fchmod(STDOUT_FILENO, S_IRUSR), 0);
}

}

class FilesTests : public testing::Test {
protected:
    QString path(const QString& name) const { return m_folder.filePath(name); }

private:
    const QTemporaryDir m_folder;
};

TEST_F(FilesTests, keepsContentsToTheUserAlone)
{
    Files::createFolder(path(u"new/inner"_s));
    Files::createFolder(path(u"new/inner"_s));
    const QString file = path(u"new/inner/ä file"_s);
    Files::write(file, "one");
    Files::write(file, QByteArray("two\0", 4));
    EXPECT_EQ(Files::read(file, 4), QByteArray("two\0", 4));
    constexpr auto ownerAlone = QFile::ReadOwner | QFile::WriteOwner | QFile::ReadUser | QFile::WriteUser;
    EXPECT_EQ(QFileInfo(file).permissions(), ownerAlone);
    EXPECT_EQ(QFileInfo(path(u"new"_s)).permissions(), ownerAlone | QFile::ExeOwner | QFile::ExeUser);
    EXPECT_EQ(QDir(path(u"new/inner"_s)).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot).size(), 1);
}

TEST_F(FilesTests, saysWhyNothingWasRead)
{
    Files::write(path(u"file"_s), "four");
    QFile::link(path(u"file"_s), path(u"link"_s));
    ASSERT_EQ(mkfifo(path(u"pipe"_s).toUtf8().constData(), 0600), 0);

    const auto errorOfReading = [this](const QString& name, qint64 maximumBytes) {
        return errorOf<FileError>([&] { Files::read(path(name), maximumBytes); });
    };
    EXPECT_EQ(errorOfReading(u"link"_s, 4), std::nullopt);
    EXPECT_EQ(errorOfReading(u"file"_s, 3), FileError::tooLarge);
    EXPECT_EQ(errorOfReading(u"nothing"_s, 4), FileError::notFound);
    EXPECT_EQ(errorOfReading(u"."_s, 4096), FileError::notRegularFile);
    EXPECT_EQ(errorOfReading(u"pipe"_s, 4), FileError::notRegularFile);
    EXPECT_GT(Files::read(u"/proc/self/status"_s, 1 << 20).size(), 100) << "a file that doesn't tell its size";
}

TEST_F(FilesTests, staysInsideAFolderOfOthers)
{
    Files::createFolder(path(u"folder/inner"_s));
    Files::write(path(u"secret"_s), "secret");
    Files::write(path(u"folder/inner/file"_s), "file");
    QFile::link(path(u"secret"_s), path(u"folder/link"_s));
    QFile::link(path(u"."_s), path(u"folder/out"_s));
    QFile::link(path(u"folder"_s), path(u"linked folder"_s));

    EXPECT_EQ(Files::readBelow(path(u"folder"_s), u"inner/file"_s, 4), "file");
    EXPECT_EQ(Files::readBelow(path(u"linked folder"_s), u"inner/file"_s, 4), "file")
        << "the folder itself is the user's";
    for (const QString& name : {u"link"_s, u"out/secret"_s, u"../secret"_s, u"inner/../../secret"_s, u"inner"_s, u""_s,
             path(u"secret"_s), u"inner/file\0x"_s})
        EXPECT_TRUE(errorOf<FileError>([&] { Files::readBelow(path(u"folder"_s), name, 100); })) << name.toStdString();
}

TEST_F(FilesTests, copiesAllOfAFileOrNothing)
{
    const QByteArray contents = QByteArray("seven !").repeated(30'000);
    Files::write(path(u"file"_s), contents);
    Files::copyBelow(path({}), u"file"_s, contents.size(), path(u"copy"_s));
    EXPECT_EQ(Files::read(path(u"copy"_s), contents.size()), contents);

    const auto errorOfCopying = [this](qint64 maximumBytes) {
        return errorOf<FileError>([&] { Files::copyBelow(path({}), u"file"_s, maximumBytes, path(u"cut"_s)); });
    };
    EXPECT_EQ(errorOfCopying(contents.size() - 1), FileError::tooLarge);
    EXPECT_EQ(withFullDisk(100'000, [&] { return errorOfCopying(contents.size()); }), FileError::diskFull);
    EXPECT_FALSE(QFile::exists(path(u"cut"_s)));
}

TEST_F(FilesTests, leavesTheOldContentsWhenItCannotWrite)
{
    const QString file = path(u"file"_s);
    Files::write(file, "old");

    withFullDisk(1000, [&] {
        for (const qsizetype size : {100'000, 2000}) // the second fits into Qt's buffer
            EXPECT_EQ(errorOf<FileError>([&] { Files::write(file, QByteArray(size, 'x')); }), FileError::diskFull);
    });
    EXPECT_EQ(Files::read(file, 100), "old");
    EXPECT_EQ(errorOf<FileError>([&] { Files::write(path(u"missing/file"_s), "x"); }), FileError::unwritable);
    EXPECT_EQ(errorOf<FileError>([&] { Files::write(path(u"cut\0off"_s), "x"); }), FileError::unwritable);
    EXPECT_EQ(errorOf<FileError>([&] { Files::createFolder(path(u"file"_s)); }), FileError::unwritable);
}

TEST_F(FilesTests, writesIntoAFolderWithoutPermissions)
{
    std::thread([this] {
        forbidPermissions();
        for (const QByteArray contents : {"new", "replaced"}) {
            Files::write(path(u"export"_s), contents);
            EXPECT_EQ(Files::read(path(u"export"_s), 100), contents);
        }
    }).join();
}

TEST_F(FilesTests, saysWhatItCannotRemove)
{
    const auto errorOfRemoving = [this](const QString& name) {
        return errorOf<FileError>([&] { Files::remove(path(name)); });
    };
    Files::write(path(u"file"_s), "x");
    EXPECT_EQ(errorOfRemoving(u"file"_s), std::nullopt);
    EXPECT_FALSE(QFile::exists(path(u"file"_s)));
    EXPECT_EQ(errorOfRemoving(u"file"_s), std::nullopt) << "it is gone already";
    EXPECT_EQ(errorOfRemoving(u"."_s), FileError::unwritable);
}
