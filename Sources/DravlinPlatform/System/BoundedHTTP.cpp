#include "System/BoundedHTTP.h"

#include "Background/DetachedCall.h"
#include "Base/Publisher.h"

#include <QDeadlineTimer>
#include <QEventLoop>
#include <QHostAddress>
#include <QMetaEnum>
#include <QNetworkProxy>
#include <QRegularExpression>
#include <QSslSocket>
#include <QTimer>
#include <QUrl>

#include <netdb.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// Of our own, since QNetworkAccessManager gathers any amount of a 401 before it shows the first byte, may take a cut
// body for whole, and sends a request up to four times when a server closes without an answer.

namespace {

constexpr qint64 pieceBytes = 64 * 1024;
constexpr qint64 maximumLineBytes = 64 * 1024;
constexpr qint64 maximumHeadBytes = 256 * 1024;

// By the error's name, since the socket's own sentence may quote the address.
Error<HTTPError> transportFailure(QAbstractSocket::SocketError error)
{
    const char* const name = QMetaEnum::fromType<QAbstractSocket::SocketError>().valueToKey(error);
    return {HTTPError::transportFailure, {QString::fromLatin1(name)}};
}

Error<HTTPError> noHTTPAnswer() { return {HTTPError::transportFailure, {u"ProtocolFailure"_s}}; }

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

// Sends and receives step by step. Events are handled only while a step waits, so nothing piles up while a sink is
// busy.
class Connection {
public:
    Connection(const HTTPLimits& limits, const std::stop_token& stop)
        : m_idle(limits.idle), m_end(limits.total ? QDeadlineTimer(*limits.total) : QDeadlineTimer::Forever),
          m_stop(stop),
          m_onStop(stop, [this] { QMetaObject::invokeMethod(&m_events, &QEventLoop::quit, Qt::QueuedConnection); })
    {
        m_patience.setSingleShot(true);
        QObject::connect(&m_patience, &QTimer::timeout, &m_events, [this] { m_events.exit(hasTimedOut); });
    }

    void open(const QUrl& url)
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
        // An address that leads nowhere, as those of IPv6 do on some networks, takes half a minute to fail. The next
        // one is tried meanwhile.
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
            const bool areStuck =
                !nextTurn.isActive() && std::ranges::none_of(attempts, isIn(QAbstractSocket::ConnectedState));
            if (!hosts.isEmpty() && (haveFailed || areStuck)) {
                attempts.push_back(attempt(url, proxy, hosts.takeFirst()));
                nextTurn.start(500ms);
            } else if (haveFailed) {
                throw transportFailure(attempts.back()->error());
            } else {
                await();
            }
        }
    }

    void send(const QByteArray& bytes) { m_socket->write(bytes); }

    QByteArray readLine() // without its end
    {
        while (!m_socket->canReadLine()) {
            if (m_socket->bytesAvailable() > maximumLineBytes)
                throw noHTTPAnswer();
            if (!awaitMore())
                throw transportFailure(QAbstractSocket::RemoteHostClosedError);
        }
        return m_socket->readLine().trimmed();
    }

    // What is there already, or else what comes next. Nothing once the server has closed the connection.
    QByteArray read(qint64 maximumBytes)
    {
        if (m_socket->bytesAvailable() == 0)
            awaitMore();
        return m_socket->read(std::min(maximumBytes, pieceBytes));
    }

private:
    static constexpr int hasTimedOut = 1;

    std::unique_ptr<QSslSocket> attempt(const QUrl& url, const QNetworkProxy& proxy, const QString& host)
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
    bool awaitMore()
    {
        const qint64 before = m_socket->bytesAvailable();
        while (m_socket->bytesAvailable() == before && m_socket->state() == QAbstractSocket::ConnectedState)
            await();
        return m_socket->bytesAvailable() > before;
    }

    // Until there is some progress.
    void await()
    {
        if (m_end.hasExpired())
            throw Error(HTTPError::timedOut);
        m_patience.start(
            std::min(m_idle, std::chrono::ceil<std::chrono::milliseconds>(m_end.remainingTimeAsDuration())));
        const int outcome = m_events.exec();
        if (m_stop.stop_requested())
            throw Error(HTTPError::cancelled);
        if (outcome == hasTimedOut)
            throw Error(HTTPError::timedOut);
    }

    const std::chrono::milliseconds m_idle;
    const QDeadlineTimer m_end;
    const std::stop_token m_stop;
    QEventLoop m_events;
    QTimer m_patience;
    std::unique_ptr<QSslSocket> m_socket;
    const std::stop_callback<std::function<void()>> m_onStop;
};

bool hasControlCharacter(const QByteArray& text)
{
    return std::ranges::any_of(text, [](uchar character) { return character < ' ' || character == 0x7F; });
}

QByteArray headOf(const HTTPRequest& request, const QUrl& url)
{
    auto headers = request.headers;
    if (!headers.contains("User-Agent"))
        headers["User-Agent"] = "Dravlin/" + Publisher::version.toUtf8();
    headers["Host"] = url.authority(QUrl::FullyEncoded).toLatin1();
    headers["Accept-Encoding"] = "identity"; // else lengths and digests would be those of other bytes
    headers["Connection"] = "close";
    if (request.body)
        headers["Content-Length"] = QByteArray::number(request.body->size());

    QByteArray target = url.toEncoded(QUrl::RemoveScheme | QUrl::RemoveAuthority | QUrl::RemoveFragment);
    if (!target.startsWith('/'))
        target.prepend('/');
    QByteArray head = (request.body ? "POST " : "GET ") + target + " HTTP/1.1\r\n";
    for (const auto& [name, value] : headers.asKeyValueRange()) {
        if (hasControlCharacter(name + value))
            throw Error(HTTPError::invalidRequest);
        head += name + ": " + value + "\r\n";
    }
    return head + "\r\n";
}

// Hands an answer to the sink as it comes.
class Reception {
public:
    Reception(Connection& connection, const HTTPLimits& limits, const HTTPSink& sink)
        : m_connection(connection), m_limits(limits), m_sink(sink)
    {
    }

    void run()
    {
        readHead();
        m_sink.head(m_head);
        if (m_head.declaredLength > m_limits.maximumBodyBytes)
            throw Error(HTTPError::responseTooLarge);
        if (m_isChunked) {
            while (const qint64 length = readChunkLength()) {
                readBody(length);
                m_connection.readLine();
            }
        } else if (m_head.declaredLength) {
            readBody(*m_head.declaredLength);
        } else {
            while (takePiece(pieceBytes) > 0) { }
        }
    }

private:
    void readHead()
    {
        static const QRegularExpression form(uR"(\AHTTP/1\.[01] ([1-5][0-9]{2})\b)"_s);
        qint64 headBytes = 0;
        const auto readLine = [&] {
            const QByteArray line = m_connection.readLine();
            headBytes += line.size() + 1;
            if (headBytes > maximumHeadBytes)
                throw noHTTPAnswer();
            return line;
        };
        do { // one in the hundreds only announces the answer
            const auto status = form.match(QString::fromLatin1(readLine()));
            if (!status.hasMatch())
                throw noHTTPAnswer();
            m_head = {status.captured(1).toInt(), std::nullopt};
            m_isChunked = false;
            for (QByteArray line; !(line = readLine()).isEmpty();)
                note(line.left(line.indexOf(':')).toLower(), line.mid(line.indexOf(':') + 1).trimmed().toLower());
        } while (m_head.status < 200);
        if (m_isChunked)
            m_head.declaredLength.reset();
        else if (m_head.status == 204 || m_head.status == 304)
            m_head.declaredLength = 0;
    }

    void note(const QByteArray& header, const QByteArray& value)
    {
        if (header == "content-length")
            m_head.declaredLength = length(value, 10);
        else if (header == "transfer-encoding")
            m_isChunked = value.endsWith("chunked");
    }

    qint64 readChunkLength() { return length(m_connection.readLine().split(';').first().trimmed(), 16); }

    static qint64 length(const QByteArray& digits, int base)
    {
        bool isNumber = false;
        const qint64 length = digits.toLongLong(&isNumber, base);
        if (!isNumber || length < 0)
            throw noHTTPAnswer();
        return length;
    }

    void readBody(qint64 length)
    {
        while (length > 0) {
            const qint64 taken = takePiece(length);
            if (taken == 0)
                throw transportFailure(QAbstractSocket::RemoteHostClosedError);
            length -= taken;
        }
    }

    qint64 takePiece(qint64 maximumBytes)
    {
        const QByteArray piece = m_connection.read(maximumBytes);
        m_bodyBytes += piece.size();
        if (m_bodyBytes > m_limits.maximumBodyBytes)
            throw Error(HTTPError::responseTooLarge);
        if (!piece.isEmpty())
            m_sink.body(piece);
        return piece.size();
    }

    Connection& m_connection;
    const HTTPLimits& m_limits;
    const HTTPSink& m_sink;
    HTTPHead m_head = {};
    bool m_isChunked = false;
    qint64 m_bodyBytes = 0;
};

}

QString describe(const Error<HTTPError>& error)
{
    switch (error.kind) {
    case HTTPError::invalidRequest:
        return u"The server’s address is not valid."_s;
    case HTTPError::transportFailure:
        return u"The connection to the server failed (%1)."_s.arg(std::get<QString>(error.details.front().value));
    case HTTPError::timedOut:
        return u"The server didn’t answer in time."_s;
    case HTTPError::responseTooLarge:
        return u"The server’s answer was too large."_s;
    case HTTPError::cancelled:
        return u"The request was cancelled."_s;
    }
    Q_UNREACHABLE();
}

void BoundedHTTP::stream(
    const HTTPRequest& request, const HTTPLimits& limits, const HTTPSink& sink, std::stop_token stop)
{
    const Address& address = request.address;
    const QUrl url(address.text());
    if (!(address.hasScheme("http"_L1) || address.hasScheme("https"_L1)) || address.components().user
        || url.host().isEmpty())
        throw Error(HTTPError::invalidRequest);
    const QByteArray head = headOf(request, url);
    Connection connection(limits, stop);
    connection.open(url);
    connection.send(head + request.body.value_or(QByteArray()));
    Reception(connection, limits, sink).run();
}

HTTPResponse BoundedHTTP::fetch(const HTTPRequest& request, const HTTPLimits& limits, std::stop_token stop)
{
    HTTPResponse response;
    const HTTPSink sink{.head = [&](const HTTPHead& head) { response.status = head.status; },
        .body = [&](const QByteArray& piece) { response.body += piece; }};
    stream(request, limits, sink, std::move(stop));
    return response;
}
