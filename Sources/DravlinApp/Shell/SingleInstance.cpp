#include "Shell/SingleInstance.h"

#include "Desktop/Notification.h"
#include "Integrations/LifecycleLog.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QLocalServer>
#include <QLocalSocket>
#include <QStandardPaths>
#include <QThread>

using namespace Qt::StringLiterals;

namespace {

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
