#include "System/SystemFileIndex.h"

#include "Support/DesktopFileIndex.h"
#include "Support/Testing.h"

#include <QElapsedTimer>

#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class SystemFileIndexDesktopTests : public testing::Test, protected DesktopFileIndex { };

TEST_F(SystemFileIndexDesktopTests, findsNamesThatContainTheText)
{
    EXPECT_EQ(SystemFileIndex::filesNamed(u"report"_s, 10, 5s), QStringList()) << "no desktop index";
    start();
    insert(u"Old Report.txt"_s, u"file:///data/Old%20Report.txt"_s, u"2020-01-01"_s);
    insert(u"new-répört \\\\\\\" x.txt"_s, u"file:///data/new"_s, u"2024-01-01"_s);
    insert(u"other.txt"_s, u"file:///data/other.txt"_s, u"2024-01-01"_s);

    EXPECT_EQ(
        SystemFileIndex::filesNamed(u"REPORT"_s, 10, 5s), (QStringList{u"/data/new"_s, u"/data/Old Report.txt"_s}));
    EXPECT_EQ(SystemFileIndex::filesNamed(u"report"_s, 1, 5s), QStringList(u"/data/new"_s));
    EXPECT_EQ(SystemFileIndex::filesNamed(u"\\\" X"_s, 10, 5s), QStringList(u"/data/new"_s));
}

TEST_F(SystemFileIndexDesktopTests, waitsNoLongerThanItMay)
{
    start();
    suspend();
    QElapsedTimer timer;
    timer.start();
    EXPECT_EQ(SystemFileIndex::filesNamed(u"report"_s, 10, 90ms), QStringList());
    EXPECT_GE(timer.elapsed(), 90);

    std::stop_source source;
    const std::jthread stopper([&] {
        std::this_thread::sleep_for(50ms);
        source.request_stop();
    });
    EXPECT_EQ(SystemFileIndex::filesNamed(u"report"_s, 10, 60s, source.get_token()), QStringList());
    EXPECT_LT(timer.elapsed(), 10'000);
}
