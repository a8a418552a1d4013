#include "System/BoundedHTTP.h"

#include "Base/Publisher.h"

#include <QEventLoop>
#include <QMetaEnum>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QTimer>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 pieceBytes = 64 * 1024;

// When a server closes without an answer, Qt winds the body back and sends it again, up to four times. A request that
// costs money would be paid for as often. This body can't be wound back.
class OneWayBody : public QIODevice {
public:
    explicit OneWayBody(const QByteArray& bytes) : m_bytes(bytes) { open(ReadOnly); }

    bool isSequential() const override { return true; }
    bool reset() override { return false; } // without the warning that Qt would print

private:
    qint64 readData(char* into, qint64 wanted) override
    {
        const qint64 count = std::min(wanted, m_bytes.size() - m_position);
        std::copy_n(m_bytes.constData() + m_position, count, into);
        m_position += count;
        return count > 0 ? count : -1;
    }
    qint64 writeData(const char*, qint64) override { return -1; }

    const QByteArray m_bytes;
    qint64 m_position = 0;
};

bool hasControlCharacter(const QByteArray& text)
{
    return std::ranges::any_of(text, [](uchar character) { return character < ' ' || character == 0x7F; });
}

QNetworkRequest prepared(const HTTPRequest& request, const HTTPLimits& limits)
{
    // Qt would also read files, and answer a 401 by asking again with the password of the address.
    const Address& address = request.address;
    const QUrl url(address.text());
    if (!(address.hasScheme("http"_L1) || address.hasScheme("https"_L1)) || address.components().user
        || url.host().isEmpty())
        throw Error(HTTPError::invalidRequest);

    QNetworkRequest prepared(url);
    prepared.setRawHeader("User-Agent", "Dravlin/" + Publisher::version.toUtf8());
    for (const auto& [name, value] : request.headers.asKeyValueRange()) {
        if (hasControlCharacter(name + value))
            throw Error(HTTPError::invalidRequest);
        prepared.setRawHeader(name, value);
    }
    // Else Qt inflates what comes, and lengths and digests would be those of other bytes.
    prepared.setRawHeader("Accept-Encoding", "identity");
    prepared.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
    prepared.setAttribute(QNetworkRequest::AuthenticationReuseAttribute, QNetworkRequest::Manual);
    // It gains nothing for one request, and has ways of its own to buffer and to send again.
    prepared.setAttribute(QNetworkRequest::Http2AllowedAttribute, false);
    prepared.setTransferTimeout(int(limits.idle.count()));
    if (request.body) {
        prepared.setHeader(QNetworkRequest::ContentLengthHeader, request.body->size());
        prepared.setAttribute(QNetworkRequest::DoNotBufferUploadDataAttribute, true);
    }
    return prepared;
}

// By the error's name, since Qt's own sentence may quote the address.
Error<HTTPError> transportFailure(QNetworkReply::NetworkError error)
{
    const char* const name = QMetaEnum::fromType<QNetworkReply::NetworkError>().valueToKey(error);
    return {HTTPError::transportFailure, {QString::fromLatin1(name)}};
}

// Hands a reply to the sink as it comes, and knows why it ended: to Qt, our own reasons and its idle limit are all one
// error.
class Reception {
public:
    Reception(QNetworkReply& reply, const HTTPLimits& limits, const HTTPSink& sink)
        : m_reply(reply), m_limits(limits), m_sink(sink)
    {
    }

    void run(const std::stop_token& stop)
    {
        paceReading();
        for (const auto signal : {&QNetworkReply::metaDataChanged, &QNetworkReply::finished})
            QObject::connect(&m_reply, signal, &m_events, [this] { advance(); });
        QObject::connect(&m_reply, &QNetworkReply::readyRead, &m_events, [this] { advance(); });
        if (m_limits.total)
            QTimer::singleShot(*m_limits.total, Qt::PreciseTimer, &m_events, [this] { end(HTTPError::timedOut); });
        const std::stop_callback onStop(stop, [this] {
            QMetaObject::invokeMethod(
                &m_events, [this] { end(HTTPError::cancelled); }, Qt::QueuedConnection);
        });
        m_events.exec();
        if (m_failure)
            std::rethrow_exception(m_failure);
    }

private:
    void advance()
    {
        if (m_hasEnded)
            return;
        try {
            throwTransportFailure();
            takeHead();
            takeBody();
            paceReading();
            if (m_reply.isFinished()) {
                throwIfCutShort();
                end(nullptr);
            }
        } catch (...) { // no exception may cross the event loop
            end(std::current_exception());
        }
    }

    // Statuses such as 401 and 500 are errors to Qt as well, with higher numbers, though their bodies are whole.
    void throwTransportFailure() const
    {
        if (!m_reply.isFinished())
            return;
        const QNetworkReply::NetworkError error = m_reply.error();
        if (error == QNetworkReply::OperationCanceledError)
            throw Error(HTTPError::timedOut);
        if (!status() || (error != QNetworkReply::NoError && error <= QNetworkReply::UnknownProxyError))
            throw transportFailure(error);
    }

    // Without TLS, Qt takes one cut body in a hundred for whole. Of a chunked one we can't tell either.
    void throwIfCutShort() const
    {
        if (m_head->declaredLength > m_bodyBytes)
            throw transportFailure(QNetworkReply::RemoteHostClosedError);
    }

    // Of a 401 or 407 Qt shows nothing until it has all of it. Only the idle limit bounds what it gathers meanwhile.
    void takeHead()
    {
        if (m_head || !status())
            return;
        HTTPHead& head = m_head.emplace(HTTPHead{status(), std::nullopt});
        if (const QVariant length = m_reply.header(QNetworkRequest::ContentLengthHeader); length.isValid())
            head.declaredLength = length.toLongLong();
        m_sink.head(head);
        if (head.declaredLength > m_limits.maximumBodyBytes)
            throw Error(HTTPError::responseTooLarge);
    }

    void takeBody()
    {
        for (QByteArray piece; m_head && !(piece = m_reply.read(pieceBytes)).isEmpty();) {
            m_bodyBytes += piece.size();
            if (m_bodyBytes > m_limits.maximumBodyBytes)
                throw Error(HTTPError::responseTooLarge);
            m_sink.body(piece);
        }
    }

    // A long body is read no faster than the sink takes it. Its end gets room to wait in: when a proxy closes while Qt
    // is holding back, the last bytes never arrive.
    void paceReading()
    {
        constexpr qint64 endBytes = 4 * 1024 * 1024;
        const qint64 expected = m_head && m_head->declaredLength ? *m_head->declaredLength : m_limits.maximumBodyBytes;
        const qint64 bufferBytes = expected > m_bodyBytes + endBytes ? pieceBytes : endBytes + pieceBytes;
        if (bufferBytes != m_reply.readBufferSize())
            m_reply.setReadBufferSize(bufferBytes);
    }

    void end(HTTPError reason) { end(std::make_exception_ptr(Error(reason))); }
    void end(std::exception_ptr failure)
    {
        if (std::exchange(m_hasEnded, true))
            return;
        m_failure = std::move(failure);
        m_events.quit();
    }

    int status() const { return m_reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(); }

    QNetworkReply& m_reply;
    const HTTPLimits& m_limits;
    const HTTPSink& m_sink;
    QEventLoop m_events;
    std::optional<HTTPHead> m_head;
    qint64 m_bodyBytes = 0;
    bool m_hasEnded = false;
    std::exception_ptr m_failure;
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
    const QNetworkRequest outgoing = prepared(request, limits);
    if (stop.stop_requested())
        throw Error(HTTPError::cancelled);
    OneWayBody body(request.body.value_or(QByteArray()));
    QNetworkAccessManager network; // owns the reply, and closes the connection when it goes
    QNetworkReply* const reply = request.body ? network.post(outgoing, &body) : network.get(outgoing);
    Reception(*reply, limits, sink).run(stop);
}

HTTPResponse BoundedHTTP::fetch(const HTTPRequest& request, const HTTPLimits& limits, std::stop_token stop)
{
    HTTPResponse response;
    const HTTPSink sink{.head = [&](const HTTPHead& head) { response.status = head.status; },
        .body = [&](const QByteArray& piece) { response.body += piece; }};
    stream(request, limits, sink, std::move(stop));
    return response;
}
