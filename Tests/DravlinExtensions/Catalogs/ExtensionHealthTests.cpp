#include "DravlinExtensions/Catalogs/ExtensionTesting.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

using ExtensionHealthTests = ExtensionTesting;

const Date start = *ISO8601::date(u"2026-01-02T03:04:05Z");
const QString id = u"a"_s;

}

TEST_F(ExtensionHealthTests, thirdFailureInARowQuarantines)
{
    ExtensionHealth health(paths.healthPath);
    health.recordFailure(id, {}, start);
    health.recordSuccess(id);
    EXPECT_FALSE(health.recordFailure(id, {}, start));
    EXPECT_FALSE(health.recordFailure(id, QString(200, u'x'), start));
    EXPECT_EQ(storedHealth()[id].lastFailureReason, QString(160, u'x'));
    EXPECT_TRUE(health.recordFailure(id, u"third"_s, start));
    EXPECT_TRUE(health.recordFailure(id, u"doesn't count"_s, start + 899s));
    EXPECT_EQ(Files::read(paths.healthPath, 1000),
        R"({"formatVersion":1,"records":{"a":{"consecutiveFailures":3,"lastFailureReason":"third",)"
        R"("quarantinedUntil":"2026-01-02T03:19:05Z"}}})");

    ExtensionHealth restarted(paths.healthPath);
    EXPECT_EQ(restarted.quarantineEnd(id, start), start + 900s);
    EXPECT_TRUE(restarted.quarantineEnd(id, start - 24h)) << "the date counts, whatever the clock was";
    EXPECT_FALSE(restarted.quarantineEnd(id, start + 900s));
    EXPECT_TRUE(restarted.recordFailure(id, {}, start + 900s));
    restarted.clearQuarantine();
    EXPECT_EQ(storedHealth().values(), QList{ExtensionHealthRecord()});
}

TEST_F(ExtensionHealthTests, makesRoomWithoutForgettingWhatStopsAnExtension)
{
    ExtensionHealthDocument full;
    full.records = {{u"b quarantined"_s, {3, start + 1s}}, {u"z clean"_s, {}}};
    for (int number = 100; full.records.size() < 128; ++number)
        full.records.insert(u"failed %1"_s.arg(number), {1});
    paths.prepare();
    Files::write(paths.healthPath, Json::encode(full));

    ExtensionHealth health(paths.healthPath);
    for (const auto& [newcomer, gone] :
        {std::pair{u"a2"_s, u"z clean"_s}, {u"a1"_s, u"a2"_s}, {u"c"_s, u"a1"_s}, {u"d"_s, u"c"_s}}) {
        health.recordFailure(newcomer, {}, start);
        full.records.insert(newcomer, {});
        full.records.remove(gone);
        EXPECT_EQ(storedHealth().keys(), full.records.keys()) << newcomer.toStdString();
    }
}

TEST_F(ExtensionHealthTests, fileThatCannotBeUsedIsPutAside)
{
    const QByteArray quarantine =
        R"("records":{"a":{"consecutiveFailures":3,"quarantinedUntil":"2026-01-02T03:10:00Z"}}})";
    const QByteArray sound = R"({"formatVersion":1,)" + quarantine;
    const QByteArray unusable[] = {
        R"({"formatVersion":2,)" + quarantine, QByteArray(sound).replace("Z", ""), sound.leftJustified(524'289)};
    paths.prepare();
    QDir root = QFileInfo(paths.healthPath).dir();
    for (const QByteArray& contents : unusable) {
        Files::write(paths.healthPath, contents);
        ExtensionHealth health(paths.healthPath);
        EXPECT_FALSE(health.quarantineEnd(id, start));
        health.recordSuccess(id);
        health.recordSuccess(u"b"_s);
        EXPECT_EQ(storedHealth().size(), 2);

        const QStringList aside = root.entryList({u"*.unusable-*"_s});
        ASSERT_EQ(aside.size(), 1);
        EXPECT_EQ(Files::read(root.filePath(aside.first()), 1'000'000), contents);
        root.remove(aside.first());
    }
}

TEST_F(ExtensionHealthTests, changeHoldsThoughItCannotBeWritten)
{
    ExtensionHealth health(u"/dev/null/health.json"_s);
    for (int failure = 0; failure < 3; ++failure)
        health.recordFailure(id, {}, start);
    EXPECT_TRUE(health.quarantineEnd(id, start));
}
