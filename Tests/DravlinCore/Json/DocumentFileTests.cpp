#include "Json/DocumentFile.h"

#include "Support/FullDisk.h"
#include "Support/Testing.h"

#include <QDir>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

enum class DiaryError { corruptDocument, documentTooLarge, forbiddenText };

namespace {

struct Diary {
    QString text;
    Date updatedAt;

    static constexpr auto jsonFields()
    {
        return std::tuple(Json::Field("text", &Diary::text), Json::Field("updatedAt", &Diary::updatedAt));
    }
};

void validate(const Diary& diary)
{
    if (diary.text.endsWith("no"_L1))
        throw Error(DiaryError::forbiddenText);
}

}

class DocumentFileTests : public testing::Test {
protected:
    using DiaryFile = DocumentFile<Diary, DiaryError>;

    DiaryFile open() const { return {path, 64, validate}; }
    static bool add(DiaryFile& file, const QString& text)
    {
        return file.change([&text](Diary& diary) {
            diary.text += text;
            return true;
        });
    }
    QByteArray stored() const { return Files::read(path, 1024); }

    QTemporaryDir folder;
    QString path = folder.filePath(u"Diary/diary.json"_s);
};

TEST_F(DocumentFileTests, leavesAFileThatItCannotUse)
{
    open();
    const std::pair<QByteArray, DiaryError> cases[] = {
        {"", DiaryError::corruptDocument},
        {R"({"text":"a","updatedAt":"2025-01-31T09:30:00.5Z"})", DiaryError::corruptDocument},
        {R"({"text":"no","updatedAt":"2025-01-31T09:30:00Z"})", DiaryError::forbiddenText},
        {QByteArray(64, ' '), DiaryError::corruptDocument},
        {QByteArray(65, ' '), DiaryError::documentTooLarge},
    };
    for (const auto& [bytes, failure] : cases) {
        Files::write(path, bytes);
        EXPECT_EQ(errorOf<DiaryError>([this] { open(); }), failure);
        EXPECT_EQ(stored(), bytes);
    }
}

TEST_F(DocumentFileTests, takesAFileThatItCannotSeeForNoMissingOne)
{
    open();
    // It lies on a disk that isn't mounted, or behind a link that goes in a circle.
    for (const QString& target : {folder.filePath(u"disk/diary.json"_s), path}) {
        ASSERT_TRUE(QFile::remove(path) && QFile::link(target, path));
        EXPECT_EQ(errorOf<DiaryError>([this] { open(); }), DiaryError::corruptDocument) << target.toStdString();
        EXPECT_TRUE(QFileInfo(path).isSymLink());
    }
}

TEST_F(DocumentFileTests, adoptsOnlyWhatWasWritten)
{
    auto file = open();
    const Date before = currentDate();
    EXPECT_TRUE(add(file, u"kept"_s));
    EXPECT_GE(file.document().updatedAt, before);

    EXPECT_EQ(errorOf<DiaryError>([&] { add(file, u", no"_s); }), DiaryError::forbiddenText);
    EXPECT_EQ(errorOf<DiaryError>([&] { add(file, QString(64, u'a')); }), DiaryError::documentTooLarge);
    EXPECT_EQ(open().document().text, u"kept"_s);

    EXPECT_TRUE(withFullDisk(0, [&] { return errorOf<FileError>([&] { add(file, u"lost"_s); }); }));
    EXPECT_EQ(file.document().text, u"kept"_s);
}

TEST_F(DocumentFileTests, goesOnWhenItsFolderIsDeleted)
{
    auto file = open();
    QDir(folder.path()).removeRecursively();
    add(file, u"new"_s);
    EXPECT_EQ(open().document().text, u"new"_s);
}

// A sync, a restored backup, a disk that was mounted late.
TEST_F(DocumentFileTests, changesWhatStandsInTheFileByThen)
{
    auto file = open();
    auto other = open();
    add(other, u"theirs"_s);
    add(file, u" and ours"_s);
    EXPECT_EQ(open().document().text, u"theirs and ours"_s);

    const QByteArray sound = stored();
    Files::write(path, "half a docu");
    for (int attempt = 0; attempt < 2; ++attempt)
        EXPECT_EQ(errorOf<DiaryError>([&] { add(file, u"!"_s); }), DiaryError::corruptDocument);
    EXPECT_EQ(stored(), "half a docu");

    Files::write(path, sound);
    add(file, u"!"_s);
    EXPECT_EQ(open().document().text, u"theirs and ours!"_s);
}
