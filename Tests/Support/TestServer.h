#pragma once

#include "Base/Address.h"

#include <QByteArray>
#include <QList>
#include <QMap>

#include <chrono>
#include <functional>
#include <memory>

// A web server on the loopback interface that does whatever its script says, and remembers what it was asked. It has
// threads of its own, so a test may block while it serves.
//
//     const TestServer server(TestServer::answering(200, "{}"));
//     const TestServer feed([](const auto& request, auto& client) { client.sendHead(200); client.stall(); }, {host});
class TestServer {
public:
    struct Request {
        QByteArray method;
        QByteArray target; // path and query
        QMap<QByteArray, QByteArray> headers; // by their names in lower case
        QByteArray body;
    };

    // The connection of one request. It is closed when the script returns.
    class Client {
    public:
        // A whole answer that declares its length.
        void answer(int status, const QByteArray& body, QByteArrayList headers = {});
        void sendHead(int status, const QByteArrayList& headers = {});

        // Any bytes. Both are false once the client or the server has gone.
        virtual bool send(const QByteArray& bytes) = 0;
        virtual bool pause(std::chrono::milliseconds) = 0;
        // Says nothing for as long as the client stays.
        void stall();

    protected:
        virtual ~Client() = default;
    };

    // Called for each request, on a thread of that request's own.
    using Script = std::function<void(const Request&, Client&)>;
    static Script answering(int status, const QByteArray& body, const QByteArrayList& headers = {});

    // Stands in for https://host/ with real TLS, and the code under test needs no door for that: while the server
    // lives, it is this process's proxy and its certificate the only one trusted. So there is one at a time. No proxy
    // leads to "localhost", which has a second address, where nobody answers.
    struct Secure {
        enum class Certificate { valid, forAnotherHost, untrusted };

        QString host;
        Certificate certificate = Certificate::valid;
    };

    explicit TestServer(Script);
    TestServer(Script, const Secure&);
    ~TestServer();

    Address address(const QString& target = QStringLiteral("/")) const;
    // Each is here before its script runs.
    QList<Request> requests() const;

private:
    class Listener;
    std::unique_ptr<Listener> m_listener;
};
