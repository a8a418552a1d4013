#include "TestServer.h"

#include <QDeadlineTimer>
#include <QNetworkProxy>
#include <QProcess>
#include <QSslConfiguration>
#include <QSslKey>
#include <QSslSocket>
#include <QTcpServer>

#include <future>
#include <mutex>
#include <stdexcept>
#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// Qt's blocking calls know no stop token, so they wait this long at a time.
constexpr int momentInMilliseconds = 10;

// A new key and a certificate for it, as PEM.
QByteArray newIdentity(const QString& host)
{
    QProcess openssl;
    openssl.startCommand(u"openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -noenc -keyout - -days 2 "
                         "-subj /CN=%1 -addext subjectAltName=DNS:%1"_s.arg(host));
    if (!openssl.waitForFinished() || openssl.exitCode() != 0)
        throw std::runtime_error("openssl made no certificate: " + openssl.readAllStandardError().toStdString());
    return openssl.readAllStandardOutput();
}

class Connection : public TestServer::Client {
public:
    Connection(qintptr descriptor, std::stop_token stop) : m_stop(std::move(stop))
    {
        m_socket.setSocketDescriptor(descriptor);
    }

    std::optional<TestServer::Request> readRequest()
    {
        const QByteArrayList words = readLine().split(' ');
        if (words.size() != 3)
            return std::nullopt;
        TestServer::Request request{words[0], words[1], {}, {}};
        for (QByteArray line; !(line = readLine()).isEmpty();) {
            const qsizetype colon = line.indexOf(':');
            request.headers[line.left(colon).toLower()] = line.mid(colon + 1).trimmed();
        }
        const qint64 length = request.headers.value("content-length").toLongLong();
        receiveUntil([&] { return m_socket.bytesAvailable() >= length; });
        request.body = m_socket.read(length);
        return request;
    }

    // As a proxy would, but the other end of the tunnel is here too.
    bool openTunnel()
    {
        const auto request = readRequest();
        if (!request || request->method != "CONNECT")
            return false;
        sendHead(200);
        return true;
    }

    bool encrypt(const QByteArray& identity)
    {
        m_socket.setLocalCertificate(QSslCertificate(identity));
        m_socket.setPrivateKey(QSslKey(identity, QSsl::Ec));
        m_socket.setPeerVerifyMode(QSslSocket::VerifyNone);
        m_socket.startServerEncryption();
        return m_socket.waitForEncrypted();
    }

    bool send(const QByteArray& bytes) override
    {
        if (isOpen())
            m_socket.write(bytes);
        while (isOpen() && m_socket.bytesToWrite() + m_socket.encryptedBytesToWrite() > 0)
            m_socket.waitForBytesWritten(momentInMilliseconds);
        return isOpen();
    }

    bool pause(std::chrono::milliseconds duration) override
    {
        const QDeadlineTimer end(duration);
        receiveUntil([&] { return end.hasExpired(); });
        return isOpen();
    }

private:
    bool isOpen() const { return m_socket.state() == QAbstractSocket::ConnectedState && !m_stop.stop_requested(); }

    void receiveUntil(const std::function<bool()>& condition)
    {
        while (!condition() && isOpen())
            m_socket.waitForReadyRead(momentInMilliseconds);
    }

    QByteArray readLine()
    {
        receiveUntil([this] { return m_socket.canReadLine(); });
        return m_socket.readLine().trimmed();
    }

    const std::stop_token m_stop;
    QSslSocket m_socket;
};

// Sends this process's requests to a port of the loopback interface, and trusts one certificate, for a while.
class Detour {
public:
    Detour(quint16 port, const QByteArray& trustedIdentity)
    {
        QNetworkProxy::setApplicationProxy({QNetworkProxy::HttpProxy, u"127.0.0.1"_s, port});
        QSslConfiguration configuration = m_usualConfiguration;
        configuration.setCaCertificates({QSslCertificate(trustedIdentity)});
        QSslConfiguration::setDefaultConfiguration(configuration);
    }
    ~Detour()
    {
        QNetworkProxy::setApplicationProxy(QNetworkProxy::NoProxy);
        QSslConfiguration::setDefaultConfiguration(m_usualConfiguration);
    }

private:
    const QSslConfiguration m_usualConfiguration = QSslConfiguration::defaultConfiguration();
};

// Hands out descriptors in place of sockets, which would belong to the thread that listens.
struct Port : QTcpServer {
    void incomingConnection(qintptr descriptor) override { onConnection(descriptor); }

    std::function<void(qintptr)> onConnection;
};

}

class TestServer::Listener {
public:
    Listener(Script script, const std::optional<Secure>& secure)
        : m_script(std::move(script)), m_isBehindProxy(secure && secure->host != "localhost"_L1)
    {
        using enum Secure::Certificate;
        if (secure)
            m_identity = newIdentity(secure->certificate == forAnotherHost ? u"another.example"_s : secure->host);
        std::future<quint16> opened = m_port.get_future();
        m_thread = std::jthread([this](std::stop_token stop) { listen(stop); });
        const quint16 port = opened.get();
        if (port == 0)
            throw std::runtime_error("The test server got no port");
        m_origin = m_isBehindProxy ? "https://"_L1 + secure->host
            : secure               ? u"https://localhost:%1"_s.arg(port)
                                   : u"http://127.0.0.1:%1"_s.arg(port);
        if (secure)
            m_detour.emplace(port, secure->certificate == untrusted ? newIdentity(secure->host) : m_identity);
    }

    const QString& origin() const { return m_origin; }
    QList<Request> requests() const
    {
        const std::lock_guard lock(m_mutex);
        return m_requests;
    }

private:
    void listen(const std::stop_token& stop)
    {
        std::vector<std::jthread> connections;
        Port port;
        port.onConnection = [&](qintptr descriptor) {
            connections.emplace_back([this, descriptor, stop] { serve(descriptor, stop); });
        };
        port.listen(QHostAddress::LocalHost);
        m_port.set_value(port.serverPort());
        while (!stop.stop_requested())
            port.waitForNewConnection(momentInMilliseconds);
    }

    void serve(qintptr descriptor, const std::stop_token& stop)
    {
        Connection connection(descriptor, stop);
        if (m_isBehindProxy && !connection.openTunnel())
            return;
        if (!m_identity.isEmpty() && !connection.encrypt(m_identity))
            return;
        if (const auto request = connection.readRequest()) {
            remember(*request);
            m_script(*request, connection);
        }
    }

    void remember(const Request& request)
    {
        const std::lock_guard lock(m_mutex);
        m_requests << request;
    }

    const Script m_script;
    const bool m_isBehindProxy;
    QByteArray m_identity; // empty without TLS
    QString m_origin;
    std::promise<quint16> m_port;
    std::optional<Detour> m_detour;
    mutable std::mutex m_mutex;
    QList<Request> m_requests;
    std::jthread m_thread; // last, so that it ends first
};

void TestServer::Client::answer(int status, const QByteArray& body, QByteArrayList headers)
{
    sendHead(status, headers << "Content-Length: " + QByteArray::number(body.size()));
    send(body);
}

void TestServer::Client::sendHead(int status, const QByteArrayList& headers)
{
    const QByteArrayList lines = QByteArrayList{"HTTP/1.1 " + QByteArray::number(status) + " Status"} + headers;
    send(lines.join("\r\n") + "\r\n\r\n");
}

void TestServer::Client::stall()
{
    while (pause(1h)) { }
}

TestServer::Script TestServer::answering(int status, const QByteArray& body, const QByteArrayList& headers)
{
    return [=](const Request&, Client& client) { client.answer(status, body, headers); };
}

TestServer::TestServer(Script script) : m_listener(std::make_unique<Listener>(std::move(script), std::nullopt)) { }

TestServer::TestServer(Script script, const Secure& secure)
    : m_listener(std::make_unique<Listener>(std::move(script), secure))
{
}

TestServer::~TestServer() = default;

Address TestServer::address(const QString& target) const
{
    return Address::parse(m_listener->origin() + target).value();
}

QList<TestServer::Request> TestServer::requests() const { return m_listener->requests(); }
