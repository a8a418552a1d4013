#include "Base/DocumentFile.h"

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
    if (diary.text == "no"_L1)
        throw Error(DiaryError::forbiddenText);
}

}

class DocumentFileTests : public testing::Test {
protected:
    DocumentFile<Diary, DiaryError> open() const { return {path, 64, validate}; }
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

TEST_F(DocumentFileTests, adoptsOnlyWhatWasWritten)
{
    auto file = open();
    const Date before = currentDate();
    file.replace({u"kept"_s, {}});
    EXPECT_GE(file.document().updatedAt, before);

    EXPECT_EQ(errorOf<DiaryError>([&] { file.replace({u"no"_s, {}}); }), DiaryError::forbiddenText);
    EXPECT_EQ(errorOf<DiaryError>([&] { file.replace({QString(64, u'a'), {}}); }), DiaryError::documentTooLarge);
    EXPECT_EQ(open().document().text, u"kept"_s);

    QDir(folder.path()).removeRecursively();
    EXPECT_TRUE(errorOf<FileError>([&] { file.replace({u"lost"_s, {}}); }));
    EXPECT_EQ(file.document().text, u"kept"_s);
}
