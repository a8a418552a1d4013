#include "Network/HTTPConnection.h"

#include "Background/DetachedCall.h"

#include <QHostAddress>
#include <QMetaEnum>
#include <QNetworkProxy>
#include <QUrl>

#include <netdb.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr qint64 maximumLineBytes = 64 * 1024;
constexpr int hasTimedOut = 1;

// By the error's name, since the socket's own sentence may quote the address.
Error<HTTPError> transportFailure(QAbstractSocket::SocketError error)
{
    const char* const name = QMetaEnum::fromType<QAbstractSocket::SocketError>().valueToKey(error);
    return {HTTPError::transportFailure, {QString::fromLatin1(name)}};
}

// How far an attempt that failed had come. The one that came furthest tells most: that one address has no way from here
// says nothing about a server that answered at another.
int progressOf(const std::unique_ptr<QSslSocket>& attempt)
{
    switch (attempt->error()) {
    case QAbstractSocket::SslHandshakeFailedError:
        return 3;
    case QAbstractSocket::RemoteHostClosedError:
        return 2;
    case QAbstractSocket::ConnectionRefusedError:
        return 1;
    default:
        return 0;
    }
}

QNetworkProxy proxyFor(const QUrl& url) // none for this computer
{
    for (const QNetworkProxy& proxy : QNetworkProxyFactory::proxyForQuery(QNetworkProxyQuery(url))) {
        if (proxy.capabilities().testFlag(QNetworkProxy::TunnelingCapability))
            return proxy;
    }
    return {QNetworkProxy::NoProxy};
}

// Qt's own look-up holds up the end of the program for as long as a name server is silent.
QStringList addressesOf(const QString& host, const std::stop_token& stop)
{
    if (host == "localhost"_L1) // no name server may lead it to another machine
        return {u"127.0.0.1"_s, u"::1"_s};
    const auto lookUp = [name = host.toLatin1()] {
        QStringList addresses;
        addrinfo wanted{};
        wanted.ai_socktype = SOCK_STREAM;
        addrinfo* found = nullptr;
        if (::getaddrinfo(name.constData(), nullptr, &wanted, &found) == 0) {
            for (const addrinfo* each = found; each; each = each->ai_next)
                addresses.append(QHostAddress(each->ai_addr).toString());
            ::freeaddrinfo(found);
        }
        return addresses;
    };
    auto addresses = outcomeUnlessStopped(lookUp, stop);
    if (!addresses)
        throw Error(HTTPError::cancelled);
    return addresses->get();
}

bool isSecure(const QUrl& url) { return url.scheme() == "https"_L1; }

}

HTTPConnection::HTTPConnection(const HTTPLimits& limits, const std::stop_token& stop)
    : m_idle(limits.idle), m_end(limits.total ? QDeadlineTimer(*limits.total) : QDeadlineTimer::Forever), m_stop(stop),
      m_onStop(stop, [this] { QMetaObject::invokeMethod(&m_events, &QEventLoop::quit, Qt::QueuedConnection); })
{
    m_patience.setSingleShot(true);
    QObject::connect(&m_patience, &QTimer::timeout, &m_events, [this] { m_events.exit(hasTimedOut); });
}

void HTTPConnection::open(const QUrl& url)
{
    const QNetworkProxy proxy = proxyFor(url);
    const QString name = url.host(QUrl::FullyEncoded);
    QStringList hosts = proxy.type() == QNetworkProxy::NoProxy ? addressesOf(name, m_stop) : QStringList(name);
    if (hosts.isEmpty())
        throw transportFailure(QAbstractSocket::HostNotFoundError);

    const auto isIn = [](QAbstractSocket::SocketState state) {
        return [state](const auto& socket) { return socket->state() == state; };
    };
    const auto isOpen = [isSecure = isSecure(url)](const auto& socket) {
        return isSecure ? socket->isEncrypted() : socket->state() == QAbstractSocket::ConnectedState;
    };
    // An address that leads nowhere or to a silent server, as those of IPv6 do on some networks, takes half a minute to
    // fail. The next one is tried meanwhile.
    std::vector<std::unique_ptr<QSslSocket>> attempts;
    QTimer nextTurn;
    nextTurn.setSingleShot(true);
    QObject::connect(&nextTurn, &QTimer::timeout, &m_events, &QEventLoop::quit);
    while (true) {
        if (const auto open = std::ranges::find_if(attempts, isOpen); open != attempts.end()) {
            m_socket = std::move(*open);
            return;
        }
        const bool haveFailed = std::ranges::all_of(attempts, isIn(QAbstractSocket::UnconnectedState));
        const bool isNextTurn = !nextTurn.isActive();
        if (!hosts.isEmpty() && (haveFailed || isNextTurn)) {
            attempts.push_back(attempt(url, proxy, hosts.takeFirst()));
            nextTurn.start(500ms);
            continue;
        }
        const QSslSocket& furthest = **std::ranges::max_element(attempts, {}, progressOf);
        // Whoever speaks to a server that can't be trusted needn't wait for an address that leads nowhere.
        const bool areStuck = isNextTurn && std::ranges::none_of(attempts, isIn(QAbstractSocket::ConnectedState));
        if (haveFailed || (areStuck && furthest.error() == QAbstractSocket::SslHandshakeFailedError)) {
            if (!furthest.sslHandshakeErrors().isEmpty())
                throw Error(HTTPError::transportFailure, {u"UntrustedCertificate"_s});
            throw transportFailure(furthest.error());
        }
        await();
    }
}

QByteArray HTTPConnection::readLine()
{
    while (!m_socket->canReadLine()) {
        if (m_socket->bytesAvailable() > maximumLineBytes)
            throw noHTTPAnswer();
        if (!awaitMore())
            throw closedTooEarly();
    }
    return m_socket->readLine().trimmed();
}

QByteArray HTTPConnection::read(qint64 maximumBytes)
{
    if (m_socket->bytesAvailable() == 0)
        awaitMore();
    return m_socket->read(std::min(maximumBytes, pieceBytes));
}

Error<HTTPError> HTTPConnection::closedTooEarly() { return transportFailure(QAbstractSocket::RemoteHostClosedError); }

Error<HTTPError> HTTPConnection::noHTTPAnswer() { return {HTTPError::transportFailure, {u"ProtocolFailure"_s}}; }

std::unique_ptr<QSslSocket> HTTPConnection::attempt(const QUrl& url, const QNetworkProxy& proxy, const QString& host)
{
    auto socket = std::make_unique<QSslSocket>();
    QObject::connect(socket.get(), &QSslSocket::stateChanged, &m_events, &QEventLoop::quit);
    QObject::connect(socket.get(), &QSslSocket::encrypted, &m_events, &QEventLoop::quit);
    QObject::connect(socket.get(), &QSslSocket::bytesWritten, &m_events, &QEventLoop::quit);
    QObject::connect(socket.get(), &QSslSocket::readyRead, &m_events, &QEventLoop::quit);
    socket->setProxy(proxy);
    if (isSecure(url))
        socket->connectToHostEncrypted(host, quint16(url.port(443)), url.host(QUrl::FullyEncoded));
    else
        socket->connectToHost(host, quint16(url.port(80)));
    return socket;
}

// Whether anything came before the end of the connection.
bool HTTPConnection::awaitMore()
{
    const qint64 before = m_socket->bytesAvailable();
    while (m_socket->bytesAvailable() == before && m_socket->state() == QAbstractSocket::ConnectedState)
        await();
    return m_socket->bytesAvailable() > before;
}

// Until there is some progress.
void HTTPConnection::await()
{
    if (m_end.hasExpired())
        throw Error(HTTPError::timedOut);
    m_patience.start(std::min(m_idle, std::chrono::ceil<std::chrono::milliseconds>(m_end.remainingTimeAsDuration())));
    const int outcome = m_events.exec();
    if (m_stop.stop_requested())
        throw Error(HTTPError::cancelled);
    if (outcome == hasTimedOut)
        throw Error(HTTPError::timedOut);
}
