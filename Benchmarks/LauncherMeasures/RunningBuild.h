#pragma once

#include "LauncherMeasures/DesktopUser.h"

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

    DesktopUser::Milliseconds timeToReady() const { return m_timeToReady; }
    // Its own memory and its share of what it has in common with other programs.
    double megabytes() const;
    double processorSeconds() const;
    QHash<QString, qint64> wakeUps() const; // of each of its threads
    void waitUntilIdle() const;

private:
    QByteArray about(const QString& what) const;
    qint64 numberAfter(const QByteArray& label, const QString& what) const;

    QProcess m_process;
    DesktopUser::Milliseconds m_timeToReady;
};
