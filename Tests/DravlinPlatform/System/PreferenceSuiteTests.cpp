#include "System/PreferenceSuite.h"

#include "Support/FreeDescriptors.h"
#include "Support/Testing.h"

#include <QDir>

#include <thread>
#include <vector>

using namespace Qt::StringLiterals;

namespace {

QString pathOf(const QString& suite) { return QDir::homePath() + "/.config/dravlin/"_L1 + suite + ".json"_L1; }

void addOne(PreferenceSuite& suite, const QString& key)
{
    suite.change([&](Json::Object& values) {
        const Json::Value count = values.value(key);
        values[key] = Json::write(count.isNull() ? 1 : Json::read<int>(count) + 1);
    });
}

}

TEST(PreferenceSuiteTests, keepsEachValueUnderItsWholeKey)
{
    PreferenceSuite suite(u"test.keys"_s);
    addOne(suite, u"org.editor|/usr/share/x"_s);
    addOne(suite, u"org"_s);
    suite.changeTexts(u"texts"_s, [](auto& texts) { texts = {u"b"_s, u"\U0001F600"_s, u"\uFB01"_s, u"B"_s}; });

    PreferenceSuite reopened(u"test.keys"_s);
    EXPECT_EQ(reopened.value(u"org.editor|/usr/share/x"_s), Json::write(1));
    EXPECT_EQ(reopened.value(u"texts"_s), Json::write(QStringList{u"B"_s, u"b"_s, u"\uFB01"_s, u"\U0001F600"_s}));
    EXPECT_TRUE(reopened.texts(u"org"_s).empty()) << "a number is no list";

    reopened.change([](Json::Object& values) { values.remove(u"org"_s); });
    EXPECT_EQ(suite.values()->keys(), (QStringList{u"org.editor|/usr/share/x"_s, u"texts"_s}));
    reopened.remove();
    EXPECT_TRUE(suite.values()->isEmpty());
}

TEST(PreferenceSuiteTests, losesNoChangeAndMissesNone)
{
    const PreferenceSuite reader(u"test.shared"_s);
    const auto countUp = [] {
        PreferenceSuite suite(u"test.shared"_s);
        for (int change = 0; change < 25; ++change)
            addOne(suite, u"count"_s);
    };
    {
        std::vector<std::jthread> writers;
        for (int writer = 0; writer < 4; ++writer)
            writers.emplace_back(countUp);
    }
    EXPECT_EQ(reader.value(u"count"_s), Json::write(100));

    // Files of the same size, one right after the other.
    PreferenceSuite writer(u"test.shared"_s);
    for (int count = 101; count < 200; ++count) {
        addOne(writer, u"count"_s);
        ASSERT_EQ(reader.value(u"count"_s), Json::write(count));
    }
    EXPECT_EQ(reader.values(), reader.values()) << "nothing changed, so nothing is read again";
}

// After a slip in an editor, or while no file can be opened.
TEST(PreferenceSuiteTests, keepsWhatItLastReadAndChangesNothingWhileItCannotRead)
{
    PreferenceSuite suite(u"test.unreadable"_s);
    const QString file = pathOf(u"test.unreadable"_s);
    addOne(suite, u"count"_s);
    const auto errorOfChange = [&] { return errorOf<FileError>([&] { addOne(suite, u"count"_s); }); };

    EXPECT_TRUE(withoutFreeDescriptors(errorOfChange));
    EXPECT_EQ(withoutFreeDescriptors([&] { return suite.value(u"count"_s); }), Json::write(1));
    EXPECT_EQ(errorOfChange(), std::nullopt);

    const QByteArray slip = R"({"count": 7,})";
    Files::write(file, slip);
    EXPECT_EQ(suite.value(u"count"_s), Json::write(2));
    EXPECT_EQ(errorOfChange(), FileError::unreadable);
    EXPECT_EQ(Files::read(file, 100), slip);

    PreferenceSuite restarted(u"test.unreadable"_s);
    EXPECT_TRUE(restarted.values()->isEmpty());
    EXPECT_EQ(errorOf<FileError>([&] { restarted.knownValues(); }), FileError::unreadable);
    Files::write(file, QByteArray(slip).replace(",", ""));
    EXPECT_EQ(restarted.knownValues()->value(u"count"_s), Json::write(7));
}
