#pragma once

#include "Network/BoundedHTTP.h"

#include <QDeadlineTimer>
#include <QEventLoop>
#include <QSslSocket>
#include <QTimer>

#include <memory>

class QNetworkProxy;
class QUrl;

// A connection to a server, by TLS where the address says so. It sends and receives step by step. Events are handled
// only while a step waits, so nothing piles up while whoever reads is busy. All calls throw HTTPError.
class HTTPConnection {
public:
    static constexpr qint64 pieceBytes = 64 * 1024;

    HTTPConnection(const HTTPLimits& limits, const std::stop_token& stop);

    void open(const QUrl& url);
    void send(const QByteArray& bytes) { m_socket->write(bytes); }
    QByteArray readLine(); // without its end
    // What is there already, or else what comes next. Nothing once the server has closed the connection.
    QByteArray read(qint64 maximumBytes);

    static Error<HTTPError> closedTooEarly();
    static Error<HTTPError> noHTTPAnswer();

private:
    std::unique_ptr<QSslSocket> attempt(const QUrl& url, const QNetworkProxy& proxy, const QString& host);
    bool awaitMore();
    void await();

    const std::chrono::milliseconds m_idle;
    const QDeadlineTimer m_end;
    const std::stop_token m_stop;
    QEventLoop m_events;
    QTimer m_patience;
    std::unique_ptr<QSslSocket> m_socket;
    const std::stop_callback<std::function<void()>> m_onStop;
};
