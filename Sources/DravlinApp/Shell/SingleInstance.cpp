#include "Shell/SingleInstance.h"

#include "Desktop/Displays.h"
#include "Desktop/Notification.h"
#include "Integrations/LifecycleLog.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFile>
#include <QLocalServer>
#include <QLocalSocket>
#include <QStandardPaths>
#include <QThread>

#include <cstdio>
#include <unistd.h>

using namespace Qt::StringLiterals;

namespace {

constexpr char display[] = "DISPLAY";

// The first one may have started a moment ago and not listen yet.
bool wakeUp(const QString& path)
{
    constexpr qint64 patienceInMilliseconds = 3000;
    constexpr unsigned long pauseInMilliseconds = 20;
    QElapsedTimer waited;
    waited.start();
    do {
        QLocalSocket socket;
        socket.connectToServer(path);
        if (socket.waitForConnected(int(patienceInMilliseconds))) // which one that hangs doesn't prevent
            return socket.state() == QLocalSocket::UnconnectedState
                || socket.waitForDisconnected(int(patienceInMilliseconds));
        QThread::msleep(pauseInMilliseconds);
    } while (waited.elapsed() < patienceInMilliseconds);
    return false;
}

// An X server's name without the number of its screen, so that ":0.0" is ":0".
QByteArray serverIn(const QByteArray& name)
{
    const qsizetype screen = name.indexOf('.', std::max<qsizetype>(name.lastIndexOf(':'), 0));
    return screen < 0 ? name : name.first(screen);
}

// The one that a process was started with.
QByteArray displayOf(qint64 processID)
{
    QFile environment(u"/proc/%1/environ"_s.arg(processID));
    if (!environment.open(QIODevice::ReadOnly))
        return {};
    const QByteArray name = display + QByteArray("=");
    for (const QByteArray& variable : environment.readAll().split('\0')) {
        if (variable.startsWith(name))
            return variable.sliced(name.size());
    }
    return {};
}

}

SingleInstance::SingleInstance()
    : m_path(QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + "/com.quenzel.dravlin"_L1),
      m_lock(m_path + ".lock"_L1)
{
    m_lock.setStaleLockTime(0); // however old: it goes with the process that holds it
}

bool SingleInstance::isFirst() { return m_lock.tryLock(0) || m_lock.error() != QLockFile::LockFailedError; }

void SingleInstance::listen()
{
    auto* const server = new QLocalServer(QCoreApplication::instance());
    server->setSocketOptions(QLocalServer::UserAccessOption);
    connect(server, &QLocalServer::newConnection, this, [this, server] {
        while (const auto* const connection = server->nextPendingConnection())
            delete connection;
        Q_EMIT startedAgain();
    });
    QLocalServer::removeServer(m_path); // of one that ended without a chance to clean up
    if (!server->listen(m_path))
        qCCritical(lifecycle, "Starting Dravlin again won't show it: %s", qUtf8Printable(server->errorString()));
}

void SingleInstance::wakeFirst()
{
    if (wakeUp(m_path))
        return;
    qCCritical(lifecycle, "Dravlin runs already, but doesn't answer");
    Notification::show(u"Dravlin runs already, but doesn’t answer."_s);
}

QString SingleInstance::sentenceOnOtherDisplay() const
{
    qint64 processID = 0;
    QString host, program;
    if (!m_lock.getLockInfo(&processID, &host, &program))
        return {};
    const QByteArray theirs = displayOf(processID), ours = qgetenv(display);
    if (theirs.isEmpty() || ours.isEmpty() || serverIn(theirs) == serverIn(ours))
        return {};
    const QString sentence =
        u"Dravlin runs on your other desktop, display %1. To use it here, quit it there first."_s.arg(
            QString::fromLocal8Bit(theirs));
    if (::isatty(STDERR_FILENO)) {
        std::fprintf(stderr, "%s\n", qUtf8Printable(sentence));
        return {};
    }
    try {
        Displays::all();
        return sentence;
    } catch (const std::exception&) {
        return {}; // a desktop that has ended shows no window
    }
}
