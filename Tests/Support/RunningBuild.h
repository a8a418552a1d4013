#pragma once

#include "Support/DesktopUser.h"

#include <QProcess>

#include <string>

struct Build {
    std::string name;
    QString program;
};

// Dravlin from its start to its end.
class RunningBuild {
public:
    RunningBuild(DesktopUser& user, const Build& build);
    ~RunningBuild();

    qint64 processID() const { return m_process.processId(); }
    bool isRunning() const { return m_process.state() != QProcess::NotRunning; }
    // As when the session ends. Whether it ends by itself within some seconds, and content.
    bool quits();
    void kill();

    DesktopUser::Milliseconds timeToReady() const { return m_timeToReady; }
    // Its own memory and its share of what it has in common with other programs.
    double megabytes() const;
    DesktopUser::Milliseconds processorTime() const;
    QHash<QString, qint64> wakeUps() const; // of each of its threads
    void waitUntilIdle() const;

private:
    QByteArray about(const QString& what) const;
    qint64 numberAfter(const QByteArray& label, const QString& what) const;

    QProcess m_process;
    DesktopUser::Milliseconds m_timeToReady;
};
