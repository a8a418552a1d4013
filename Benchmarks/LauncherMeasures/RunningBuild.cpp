#include "LauncherMeasures/RunningBuild.h"

#include <QFile>
#include <QThread>

#include <algorithm>
#include <unistd.h>

using namespace Qt::StringLiterals;

RunningBuild::RunningBuild(DesktopUser& user, const Build& build)
{
    const auto start = std::chrono::steady_clock::now();
    m_process.setProcessChannelMode(QProcess::ForwardedChannels);
    m_process.start(build.program, {u"--at-login"_s}); // without the welcome
    while (!user.isHotKeyTaken()) {
        if (m_process.state() == QProcess::NotRunning)
            qFatal("Dravlin didn't start");
        QThread::usleep(500);
    }
    m_timeToReady = std::chrono::steady_clock::now() - start;
}

RunningBuild::~RunningBuild()
{
    m_process.terminate();
    m_process.waitForFinished();
}

double RunningBuild::megabytes() const
{
    const QList<QByteArray> lines = about(u"smaps_rollup"_s).split('\n');
    const auto line =
        std::find_if(lines.begin(), lines.end(), [](const auto& text) { return text.startsWith("Pss:"); });
    return line == lines.end() ? 0 : line->simplified().split(' ').at(1).toDouble() / 1024;
}

double RunningBuild::processorSeconds() const
{
    const QByteArray text = about(u"stat"_s);
    const QList<QByteArray> fields = text.mid(text.lastIndexOf(')') + 2).split(' ');
    return (fields.at(11).toDouble() + fields.at(12).toDouble()) / double(::sysconf(_SC_CLK_TCK));
}

void RunningBuild::waitUntilIdle() const
{
    for (double before = -1; processorSeconds() != before; QThread::sleep(1))
        before = processorSeconds();
}

QByteArray RunningBuild::about(const QString& what) const
{
    QFile file(u"/proc/%1/%2"_s.arg(m_process.processId()).arg(what));
    file.open(QFile::ReadOnly);
    return file.readAll();
}
