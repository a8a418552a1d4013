#include "Clipboard/AttachmentStore.h"

#include "Base/Files.h"
#include "Base/SHA256.h"
#include "Support/Testing.h"

#include <QDir>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

class AttachmentStoreTests : public testing::Test {
protected:
    QString path(const QString& relativePath) const { return m_folder.filePath(u"store/"_s + relativePath); }

    // What lies in the store, and what was left of being written.
    QStringList fileNames() const
    {
        const QDir staging(path(u".tmp"_s));
        return store.allStoredRelativePaths().values() + staging.entryList(QDir::Files | QDir::Hidden);
    }

private:
    const QTemporaryDir m_folder;

protected:
    const AttachmentStore store{path(QString())};
};

TEST_F(AttachmentStoreTests, keepsEqualBytesOnce)
{
    EXPECT_TRUE(fileNames().isEmpty()) << "there is no folder yet";
    const AttachmentDescriptor first = store.write("abc", u"public.jpeg"_s);
    const QString digest = u"ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"_s;
    EXPECT_EQ(first, (AttachmentDescriptor{u"ba/78/"_s + digest + u".jpg"_s, digest, 3, u"public.jpeg"_s, true}));

    AttachmentDescriptor again = store.write("abc", u"public.jpeg"_s);
    EXPECT_FALSE(again.wasCreated);
    again.wasCreated = true;
    EXPECT_EQ(again, first);
    EXPECT_EQ(fileNames(), QStringList{first.relativePath});
    EXPECT_EQ(store.readVerified(first.relativePath, first.checksum, 3), "abc");

    for (const QString& type : {u"image/jpeg"_s, u"public.JPEG"_s, u""_s})
        EXPECT_EQ(store.write("abc", type).relativePath, u"ba/78/"_s + digest + u".bin"_s);
    EXPECT_EQ(store.write("", u"public.html"_s).relativePath, u"e3/b0/"_s + SHA256::hex("") + u".html"_s);
}

TEST_F(AttachmentStoreTests, findsEveryKindOfDamage)
{
    const AttachmentDescriptor file = store.write("abc", u"public.png"_s);
    struct Case {
        const char* contents;
        AttachmentIntegrity expected;
    };
    const Case cases[] = {
        {"abc", AttachmentAvailable()},
        {"abd", AttachmentChecksumMismatch{SHA256::hex("abd")}},
        {"ab", AttachmentSizeMismatch{2}},
        {"abcdef", AttachmentSizeMismatch{6}},
        {nullptr, AttachmentMissing()},
    };
    for (const auto& [contents, expected] : cases) {
        SCOPED_TRACE(contents ? contents : "no file");
        store.remove(file.relativePath);
        if (contents)
            Files::write(path(file.relativePath), contents);

        EXPECT_EQ(store.verify(file.relativePath, file.checksum, 3), expected);
        const auto errorOfReading = errorOf<AttachmentStoreError>(
            [&] { EXPECT_EQ(store.readVerified(file.relativePath, file.checksum, 3), "abc"); });
        const bool isAvailable = expected == AttachmentIntegrity(AttachmentAvailable());
        EXPECT_EQ(errorOfReading.has_value(), !isAvailable);
        if (contents && !isAvailable) {
            EXPECT_EQ(errorOf<AttachmentStoreError>([&] { store.write("abc", u"public.png"_s); }),
                AttachmentStoreError::existingAttachmentCorrupt);
            EXPECT_EQ(Files::read(path(file.relativePath), 10), contents);
        }
    }
    store.remove(file.relativePath); // a missing file is no error
}

TEST_F(AttachmentStoreTests, replacesADamagedFileWhenAsked)
{
    const AttachmentDescriptor file = store.write("abc", u"public.png"_s);
    Files::write(path(file.relativePath), "");
    const AttachmentDescriptor mended = store.write("abc", u"public.png"_s, AttachmentStore::DamagedFile::replace);
    EXPECT_FALSE(mended.wasCreated) << "whoever undoes the write must leave the file to its other users";
    EXPECT_EQ(store.readVerified(file.relativePath, file.checksum, 3), "abc");
    EXPECT_EQ(fileNames(), QStringList{file.relativePath});
}

TEST_F(AttachmentStoreTests, staysInsideTheFolder)
{
    for (const QString& relativePath : {u"name"_s, u"ab/cd/name.png"_s, u".tmp/..."_s})
        EXPECT_EQ(store.resolve(relativePath), path(relativePath));
    for (const QString& relativePath :
        {u""_s, u"/"_s, u"/etc/passwd"_s, u"a//b"_s, u"a/"_s, u"./a"_s, u"a/../b"_s, u".."_s, u"a\\b"_s, u"a\0b"_s}) {
        EXPECT_EQ(errorOf<AttachmentStoreError>([&] { store.remove(relativePath); }),
            AttachmentStoreError::invalidRelativePath)
            << relativePath.toStdString();
    }
}

TEST_F(AttachmentStoreTests, listsAllButHiddenFiles)
{
    Files::createFolder(path(u".hidden"_s));
    Files::createFolder(path(u"a/b/c"_s));
    for (const QString& name : {u"stray"_s, u"a/b/c/deep"_s, u".dot"_s, u".hidden/file"_s, u"a/.dot"_s})
        Files::write(path(name), "x");
    QFile::link(path(u"stray"_s), path(u"link"_s));
    QFile::link(path(u"."_s), path(u"round"_s));
    EXPECT_EQ(store.allStoredRelativePaths(), (QSet<QString>{u"stray"_s, u"a/b/c/deep"_s}));
}
