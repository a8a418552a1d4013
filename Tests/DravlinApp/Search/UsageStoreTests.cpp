#include "FileSearch/FileUsageStore.h"
#include "Search/ApplicationUsageStore.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class UsageStoreTests : public testing::Test {
protected:
    ~UsageStoreTests() override { PreferenceSuite(suite).remove(); }

    const QString suite = u"usage-tests"_s;
    const Date now = currentDate();
};

TEST_F(UsageStoreTests, boostsWhatIsUsedOftenAndLately)
{
    struct Case {
        int uses;
        std::chrono::seconds ago;
        int application;
        int file;
    };
    const QList<Case> cases = {
        {0, 0s, 0, 0},
        {1, -1h, 14 + 130, 8 + 60},
        {3, 24h - 1s, 42 + 130, 24 + 60},
        {3, 24h, 42 + 80, 24 + 32},
        {9, 7 * 24h, 126 + 35, 72 + 12},
        {10, 30 * 24h, 140, 72},
        {11, 30 * 24h, 140, 72},
    };
    for (const Case& used : cases) {
        PreferenceSuite(suite).remove();
        ApplicationUsageStore applications(suite);
        FileUsageStore files(suite);
        for (int use = 0; use < used.uses; ++use) {
            applications.recordLaunch(u"key"_s, now - used.ago);
            files.recordOpen(u"key"_s, now - used.ago);
        }
        EXPECT_EQ(applications.scoreBoost(now)(u"key"_s), used.application) << used.uses;
        EXPECT_EQ(files.scoreBoost(now)(u"key"_s), used.file) << used.uses;
        EXPECT_EQ(applications.scoreBoost(now)(u"other"_s), 0);
    }
}

TEST_F(UsageStoreTests, keepsMarksForEveryStoreOfTheSameName)
{
    ApplicationUsageStore store(suite);
    const ApplicationUsageStore other(suite);
    EXPECT_TRUE(store.togglePinned(u"b|/x.y"_s));
    EXPECT_TRUE(store.togglePinned(u"a"_s));
    EXPECT_TRUE(store.toggleFavorite(u"a"_s));
    EXPECT_TRUE(other.isPinned(u"a"_s));
    EXPECT_EQ(other.scoreBoost(now)(u"a"_s), 420 + 220);
    EXPECT_EQ(PreferenceSuite(suite).value(u"applicationPinned"_s), Json::write(QStringList{u"a"_s, u"b|/x.y"_s}));

    EXPECT_FALSE(store.togglePinned(u"a"_s));
    EXPECT_FALSE(other.isPinned(u"a"_s));
    EXPECT_TRUE(other.isFavorite(u"a"_s));
}

TEST_F(UsageStoreTests, answersThoseWhoDrawFromWhatTheLastSearchSaw)
{
    const FileUsageStore drawn(suite);
    FileUsageStore(suite).togglePinned(u"/a"_s);
    EXPECT_FALSE(drawn.lastSeenMarks(u"/a"_s).isPinned);
    drawn.scoreBoost(now)(u"/b"_s);
    EXPECT_TRUE(drawn.lastSeenMarks(u"/a"_s).isPinned);
}

// Each look takes 20 ms where the home folder lies on a slow server.
TEST_F(UsageStoreTests, looksAtTheFileOnceForAllResultsOfASearch)
{
    const FileUsageStore store(suite);
    const auto boost = store.scoreBoost(now);
    FileUsageStore(suite).togglePinned(u"/a"_s);
    EXPECT_EQ(boost(u"/a"_s), 0);
    EXPECT_GT(store.scoreBoost(now)(u"/a"_s), 0);
}

TEST_F(UsageStoreTests, leavesOutWhatIsNoNumber)
{
    PreferenceSuite(suite).change([](Json::Object& values) {
        values = std::get<Json::Object>(Json::parse(R"({"applicationPinned": "a", "applicationUseCounts":
            {"a": 3.7, "b": "3", "c": 1e300}, "applicationLastUsed": [1]})")
                                            .content);
    });
    ApplicationUsageStore store(suite);
    EXPECT_EQ(store.scoreBoost(now)(u"a"_s), 42);
    EXPECT_EQ(store.scoreBoost(now)(u"b"_s), 0);
    EXPECT_EQ(store.scoreBoost(now)(u"c"_s), 140);

    store.recordLaunch(u"a"_s, now);
    EXPECT_EQ(store.scoreBoost(now)(u"a"_s), 56 + 130);
    const Json::Value counts = PreferenceSuite(suite).value(u"applicationUseCounts"_s);
    EXPECT_EQ(std::get<Json::Object>(counts.content).keys(), QStringList({u"a"_s, u"c"_s}));
}
