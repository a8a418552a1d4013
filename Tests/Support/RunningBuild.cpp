#include "Support/RunningBuild.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QFile>
#include <QThread>

#include <algorithm>
#include <ctime>

using namespace Qt::StringLiterals;
using namespace std::literals;

RunningBuild::RunningBuild(DesktopUser& user, const Build& build)
{
    const auto start = std::chrono::steady_clock::now();
    m_process.setProcessChannelMode(QProcess::ForwardedChannels);
    m_process.start(build.program, {u"--at-login"_s}); // without the welcome
    const QDeadlineTimer patience(1min);
    while (!user.isHotKeyTaken()) {
        m_process.waitForFinished(1); // without this, its end goes unnoticed
        if (m_process.state() == QProcess::NotRunning)
            qFatal("Dravlin didn't start");
        if (patience.hasExpired())
            qFatal("Waited a minute for Dravlin to take its hot key");
    }
    m_timeToReady = std::chrono::steady_clock::now() - start;
}

RunningBuild::~RunningBuild()
{
    m_process.terminate();
    m_process.waitForFinished();
}

bool RunningBuild::quits()
{
    m_process.terminate();
    return m_process.waitForFinished() && m_process.exitStatus() == QProcess::NormalExit && m_process.exitCode() == 0;
}

void RunningBuild::kill()
{
    m_process.kill();
    m_process.waitForFinished();
}

double RunningBuild::megabytes() const { return double(numberAfter("Pss:", u"smaps_rollup"_s)) / 1024; }

DesktopUser::Milliseconds RunningBuild::processorTime() const
{
    // The ticks of /proc are too long to tell how little an idle program needs.
    clockid_t clock{};
    timespec time{};
    if (::clock_getcpuclockid(pid_t(m_process.processId()), &clock) != 0 || ::clock_gettime(clock, &time) != 0)
        qFatal("Dravlin's processor time can't be read");
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

QHash<QString, qint64> RunningBuild::wakeUps() const
{
    QHash<QString, qint64> counts;
    const QDir threads(u"/proc/%1/task"_s.arg(m_process.processId()));
    for (const QString& thread : threads.entryList(QDir::Dirs | QDir::NoDotAndDotDot))
        counts.insert(thread, numberAfter("voluntary_ctxt_switches:", u"task/%1/status"_s.arg(thread)));
    return counts;
}

void RunningBuild::waitUntilIdle() const
{
    const QDeadlineTimer patience(5min);
    DesktopUser::Milliseconds before(0);
    for (auto now = processorTime(); now - before > 10ms; now = processorTime()) {
        if (patience.hasExpired())
            qFatal("Waited five minutes for Dravlin to be at rest");
        before = now;
        QThread::sleep(1);
    }
}

qint64 RunningBuild::numberAfter(const QByteArray& label, const QString& what) const
{
    const QList<QByteArray> lines = about(what).split('\n');
    const auto line = std::ranges::find_if(lines, [&](const QByteArray& text) { return text.startsWith(label); });
    return line == lines.end() ? 0 : line->simplified().split(' ').at(1).toLongLong();
}

QByteArray RunningBuild::about(const QString& what) const
{
    QFile file(u"/proc/%1/%2"_s.arg(m_process.processId()).arg(what));
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}
