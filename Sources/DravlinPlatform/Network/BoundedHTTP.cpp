#include "Network/BoundedHTTP.h"

#include "Base/Publisher.h"
#include "Network/HTTPConnection.h"

#include <QRegularExpression>
#include <QUrl>

using namespace Qt::StringLiterals;

// Dravlin speaks HTTP itself, since QNetworkAccessManager gathers any amount of a 401 before it shows the first byte,
// may take a cut body for whole, and sends a request up to four times when a server closes without an answer.

namespace {

constexpr qint64 maximumHeadBytes = 256 * 1024;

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
    Reception(HTTPConnection& connection, const HTTPLimits& limits, const HTTPSink& sink)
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
            while (takePiece(HTTPConnection::pieceBytes) > 0) { }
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
                throw HTTPConnection::noHTTPAnswer();
            return line;
        };
        do { // one in the hundreds only announces the answer
            const auto status = form.match(QString::fromLatin1(readLine()));
            if (!status.hasMatch())
                throw HTTPConnection::noHTTPAnswer();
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
            throw HTTPConnection::noHTTPAnswer();
        return length;
    }

    void readBody(qint64 length)
    {
        while (length > 0) {
            const qint64 taken = takePiece(length);
            if (taken == 0)
                throw HTTPConnection::closedTooEarly();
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

    HTTPConnection& m_connection;
    const HTTPLimits& m_limits;
    const HTTPSink& m_sink;
    HTTPHead m_head = {};
    bool m_isChunked = false;
    qint64 m_bodyBytes = 0;
};

// The usual failures of a connection have words, and any other goes by its name.
QString sentenceFor(const QString& failure)
{
    static const QMap<QString, QString> usual = {
        {u"HostNotFoundError"_s, u"The server can’t be found. This computer may be offline."_s},
        {u"NetworkError"_s, u"The network can’t be reached. This computer may be offline."_s},
        {u"ConnectionRefusedError"_s, u"The server takes no connections at the moment."_s},
        {u"RemoteHostClosedError"_s, u"The server ended the connection too early."_s},
        {u"SslHandshakeFailedError"_s, u"No secure connection to the server is possible."_s},
        {u"UntrustedCertificate"_s, u"The server’s certificate isn’t trusted."_s},
    };
    return usual.value(failure, u"The connection to the server failed (%1)."_s.arg(failure));
}

}

QString describe(const Error<HTTPError>& error)
{
    switch (error.kind) {
    case HTTPError::invalidRequest:
        return u"The server’s address is not valid."_s;
    case HTTPError::transportFailure:
        return sentenceFor(std::get<QString>(error.details.front().value));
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
    HTTPConnection connection(limits, stop);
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
