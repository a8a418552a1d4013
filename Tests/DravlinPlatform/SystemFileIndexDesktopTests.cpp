#include "SystemFileIndex.h"

#include "Support/Testing.h"

#include <QDir>
#include <QElapsedTimer>
#include <QProcess>

#include <csignal>
#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class SystemFileIndexDesktopTests : public testing::Test {
protected:
    // The same service as the desktop's, with an index of our own.
    void start()
    {
        m_service.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_service.start(u"tracker3"_s,
            {u"endpoint"_s, u"--ontology=nepomuk"_s, u"--dbus-service"_s, name, u"--database"_s,
                QDir::homePath() + "/index"_L1});
        for (QByteArray told; !told.contains("Listening"); told += m_service.readAll())
            ASSERT_TRUE(m_service.waitForReadyRead());
    }
    void insert(const QString& fileName, const QString& address, const QString& changed)
    {
        const QString statement =
            u"INSERT DATA { GRAPH tracker:FileSystem { <%2> a nfo:FileDataObject ; nfo:fileName \"%1\" ; "
            "nie:url \"%2\" ; nfo:fileLastModified \"%3T00:00:00Z\" } }"_s.arg(fileName, address, changed);
        ASSERT_EQ(
            QProcess::execute(u"tracker3"_s, {u"sparql"_s, u"--dbus-service"_s, name, u"-u"_s, u"-q"_s, statement}), 0);
    }
    void suspend()
    {
        ASSERT_EQ(m_service.state(), QProcess::Running);
        ::kill(pid_t(m_service.processId()), SIGSTOP);
    }

    ~SystemFileIndexDesktopTests() override
    {
        m_service.kill();
        m_service.waitForFinished();
    }

private:
    const QString name = u"org.freedesktop.Tracker3.Miner.Files"_s;
    QProcess m_service;
};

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
    EXPECT_LT(timer.elapsed(), 1'000);

    std::stop_source source;
    const std::jthread stopper([&] {
        std::this_thread::sleep_for(50ms);
        source.request_stop();
    });
    EXPECT_EQ(SystemFileIndex::filesNamed(u"report"_s, 10, 60s, source.get_token()), QStringList());
    EXPECT_LT(timer.elapsed(), 10'000);
}
