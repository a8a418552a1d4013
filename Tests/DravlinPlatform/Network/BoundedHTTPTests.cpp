#include "Network/BoundedHTTP.h"

#include "Base/Publisher.h"
#include "Support/TestServer.h"
#include "Support/Testing.h"

#include <QtNetwork/QTcpServer>

#include <atomic>
#include <future>
#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Client = TestServer::Client;
using Request = TestServer::Request;

namespace {

constexpr qint64 cap = 200'000;
const HTTPLimits patient{cap, 1min, 1min};
const TestServer::Secure secure{u"updates.dravlin.example"_s};

HTTPRequest post(const TestServer& server, const QByteArray& body = "{}")
{
    return {server.address(), {{"Content-Type", "application/json"}}, body};
}

std::optional<HTTPError> failureOf(const HTTPRequest& request, const HTTPLimits& limits = patient)
{
    return errorOf<HTTPError>([&] { BoundedHTTP::fetch(request, limits); });
}

TestServer::Script sending(const QByteArray& bytes)
{
    return [=](const Request&, Client& client) { client.send(bytes); };
}

TestServer::Script stallingAfter(const QByteArray& bytes)
{
    return [=](const Request&, Client& client) {
        client.send(bytes);
        client.stall();
    };
}

TestServer::Script endlesslySending(const QByteArray& beginning, const QByteArray& piece)
{
    return [=](const Request&, Client& client) {
        client.send(beginning);
        while (client.send(piece)) { }
    };
}

void drip(const Request&, Client& client)
{
    client.sendHead(200);
    while (client.send("x") && client.pause(10ms)) { }
}

}

TEST(BoundedHTTPTests, sendsWhatItIsGivenAndKeepsNothing)
{
    const TestServer server(TestServer::answering(200, "fine", {"Set-Cookie: seen=1"}));
    const QByteArray question(139'264, 'q');
    const HTTPRequest request{server.address(u"/chat?v=%2F1"_s),
        {{"Content-Type", "text/plain"}, {"Authorization", "Bearer k"}, {"User-Agent", "Mine/1"}}, question};
    EXPECT_EQ(BoundedHTTP::fetch(request, patient).body, "fine");
    BoundedHTTP::fetch({server.address()}, patient);

    const QList<Request> requests = server.requests();
    ASSERT_EQ(requests.size(), 2);
    EXPECT_EQ(requests[0].method + ' ' + requests[0].target, "POST /chat?v=%2F1");
    EXPECT_TRUE(requests[0].body == question);
    EXPECT_EQ(requests[0].headers["authorization"], "Bearer k");
    EXPECT_EQ(requests[0].headers["user-agent"], "Mine/1");
    EXPECT_EQ(requests[1].method, "GET");
    EXPECT_EQ(requests[1].headers["user-agent"], "Dravlin/" + Publisher::version.toUtf8());
    EXPECT_FALSE(requests[1].headers.contains("cookie"));
}

TEST(BoundedHTTPTests, takesAnyStatusAsTheAnswerAndAsksNobodyAgain)
{
    const TestServer elsewhere(TestServer::answering(200, "followed"));
    const QByteArray location = "Location: " + elsewhere.address().text().toUtf8();
    const std::pair<int, QByteArray> cases[] = {{301, location}, {302, location}, {307, location}, {401, "X: none"},
        {401, "WWW-Authenticate: Basic realm=\"r\""}, {401, "WWW-Authenticate: NTLM"}, {404, "X: none"},
        {500, "X: none"}};
    for (const auto& [status, header] : cases) {
        SCOPED_TRACE(testing::Message() << status << ' ' << header.constData());
        const TestServer server(TestServer::answering(status, "its own body", {header}));
        for (const HTTPRequest& request : {HTTPRequest{server.address()}, post(server)}) {
            const HTTPResponse response = BoundedHTTP::fetch(request, patient);
            EXPECT_EQ(response.status, status);
            EXPECT_EQ(response.body, "its own body");
        }
        EXPECT_EQ(server.requests().size(), 2);
    }
    EXPECT_TRUE(elsewhere.requests().isEmpty());
}

TEST(BoundedHTTPTests, inflatesNothing)
{
    const QByteArray packed = qCompress(QByteArray(10 * cap, 'x')).sliced(4);
    const TestServer server(TestServer::answering(200, packed, {"Content-Encoding: deflate"}));
    EXPECT_TRUE(BoundedHTTP::fetch({server.address()}, patient).body == packed);
    EXPECT_EQ(server.requests().value(0).headers["accept-encoding"], "identity");
}

TEST(BoundedHTTPTests, takesABodyUpToTheCap)
{
    const QByteArray full(cap, 'x');
    const auto tooLarge = std::optional(HTTPError::responseTooLarge);
    const std::tuple<const char*, TestServer::Script, std::optional<HTTPError>> cases[] = {
        {"declared, full", TestServer::answering(200, full), std::nullopt},
        {"undeclared, full", sending("HTTP/1.1 200 OK\r\n\r\n" + full), std::nullopt},
        {"declared, never sent", stallingAfter("HTTP/1.1 200 OK\r\nContent-Length: 200001\r\n\r\n"), tooLarge},
        {"undeclared, a byte more", stallingAfter("HTTP/1.1 200 OK\r\n\r\nx" + full), tooLarge},
        {"of a server error", stallingAfter("HTTP/1.1 500 No\r\n\r\nx" + full), tooLarge},
        {"of a refusal", TestServer::answering(401, full + 'x'), tooLarge},
        {"of a refusal, endless", endlesslySending("HTTP/1.1 401 No\r\n\r\n", full), tooLarge},
        {"in chunks, endless", endlesslySending("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n", "1\r\nx\r\n"),
            tooLarge},
    };
    for (const auto& [name, script, failure] : cases) {
        const TestServer server(script);
        EXPECT_EQ(failureOf({server.address()}), failure) << name;
    }
}

TEST(BoundedHTTPTests, findsTheEndOfEachKindOfAnswer)
{
    const std::tuple<const char*, int, const char*> cases[] = {
        {"HTTP/1.1 200 OK\r\ntransfer-encoding: Chunked\r\n\r\n3;note=1\r\nabc\r\n00A\r\n0123456789\r\n0\r\n", 200,
            "abc0123456789"},
        {"HTTP/1.1 100 Continue\r\n\r\nHTTP/1.1 200 OK\r\nContent-Length: 3\r\n\r\nabc", 200, "abc"},
        {"HTTP/1.1 204 No Content\r\n\r\n", 204, ""},
        {"HTTP/1.0 404\nContent-Length: 3\n\nabc", 404, "abc"},
    };
    for (const auto& [answer, status, body] : cases) {
        const TestServer server(stallingAfter(answer)); // it leaves the connection open
        const HTTPResponse response = BoundedHTTP::fetch({server.address()}, patient);
        EXPECT_EQ(response.status, status) << answer;
        EXPECT_EQ(response.body, body) << answer;
    }
}

TEST(BoundedHTTPTests, takesNoBrokenAnswerAndSendsThePostOnce)
{
    for (const char* answer : {"", "SSH-2.0-server\r\n\r\n", "HTTP/1.1 200 OK\r\nContent-Le",
             "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\ncut", "HTTP/1.1 500 No\r\nContent-Length: 9\r\n\r\ncut",
             "HTTP/1.1 401 No\r\nContent-Length: 9\r\n\r\ncut", "HTTP/1.1 200 OK\r\nContent-Length: -1\r\n\r\n",
             "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n3\r\ncut\r\n"}) {
        for (const char* body : {"{}", ""}) {
            SCOPED_TRACE(testing::Message() << answer << " to " << body);
            const TestServer server(sending(answer));
            EXPECT_EQ(failureOf(post(server, body)), HTTPError::transportFailure);
            EXPECT_EQ(server.requests().size(), 1);
        }
    }
    for (const char* piece : {"X: y\r\n", "endless"}) {
        const TestServer server(endlesslySending("HTTP/1.1 200 OK\r\n", piece));
        EXPECT_EQ(failureOf({server.address()}), HTTPError::transportFailure) << piece;
    }
}

TEST(BoundedHTTPTests, tellsOfARefusedConnectionWithoutTheAddress)
{
    try {
        BoundedHTTP::fetch({*Address::parse(u"http://127.0.0.1:1/?key=secret"_s)}, patient);
        FAIL();
    } catch (const AnyError& error) {
        EXPECT_EQ(error.name(), u"transportFailure(\"ConnectionRefusedError\")"_s);
        EXPECT_EQ(error.sentence(), u"The server takes no connections at the moment."_s);
    }
}

TEST(BoundedHTTPTests, sendsNoUnsafeRequest)
{
    const TestServer server(TestServer::answering(200, {}));
    const QString withPassword = QString(server.address().text()).replace("//"_L1, "//user:word@"_L1);
    for (const QString& address : {u"file://localhost/etc/passwd"_s, u"data:,text"_s, u"http:/path"_s, withPassword})
        EXPECT_EQ(failureOf({Address::parse(address).value()}), HTTPError::invalidRequest) << address.toStdString();
    EXPECT_EQ(failureOf({server.address(), {{"Authorization", "k\r\nX: y"}}}), HTTPError::invalidRequest);
    EXPECT_TRUE(server.requests().isEmpty());
}

TEST(BoundedHTTPTests, givesUpOnASilentOrAnEndlesslySlowServer)
{
    for (const char* said : {"", "HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf"}) {
        const TestServer server(stallingAfter(said));
        EXPECT_EQ(failureOf({server.address()}, {cap, 100ms, std::nullopt}), HTTPError::timedOut) << said;
    }
    const TestServer server(drip);
    EXPECT_EQ(failureOf({server.address()}, {cap, 1h, 100ms}), HTTPError::timedOut);
}

TEST(BoundedHTTPTests, waitsForASlowServerWhileItMakesProgress)
{
    const TestServer server(drip);
    EXPECT_EQ(failureOf({server.address()}, {150, 1s, std::nullopt}), HTTPError::responseTooLarge);
}

TEST(BoundedHTTPTests, hangsUpWhenItIsStopped)
{
    std::stop_source stop;
    std::promise<void> hungUp;
    const TestServer server([&](const Request&, Client& client) {
        stop.request_stop();
        client.stall();
        hungUp.set_value();
    });
    const auto ask = [&] { BoundedHTTP::fetch(post(server), {cap, 1h, std::nullopt}, stop.get_token()); };
    EXPECT_EQ(std::async(std::launch::async, [&] { return errorOf<HTTPError>(ask); }).get(), HTTPError::cancelled);
    EXPECT_EQ(hungUp.get_future().wait_for(20s), std::future_status::ready);

    EXPECT_EQ(errorOf<HTTPError>(ask), HTTPError::cancelled);
    EXPECT_EQ(server.requests().size(), 1);
}

TEST(BoundedHTTPTests, letsTheSinkRefuseAnAnswer)
{
    enum class Refusal { status, diskFull };
    const auto refuseHead = [](const HTTPHead& head) {
        EXPECT_EQ(head.declaredLength, cap + 1);
        throw Error(Refusal::status);
    };
    const auto refuseBody = [](const QByteArray&) { throw Error(Refusal::diskFull); };
    const auto refusalOf = [](const TestServer& server, const HTTPSink& sink) {
        return errorOf<Refusal>([&] { BoundedHTTP::stream({server.address()}, patient, sink); });
    };
    const TestServer tooLarge(TestServer::answering(404, QByteArray(cap + 1, 'x')));
    EXPECT_EQ(refusalOf(tooLarge, {refuseHead, refuseBody}), Refusal::status);
    const auto expectNoLength = [](const HTTPHead& head) { EXPECT_EQ(head.declaredLength, std::nullopt); };
    EXPECT_EQ(refusalOf(TestServer(drip), {expectNoLength, refuseBody}), Refusal::diskFull);
}

TEST(BoundedHTTPTests, givesASlowSinkAllOfADownloadWithoutPilingItUp)
{
    constexpr qint64 megabyte = 1 << 20, size = 128 * megabyte;
    std::atomic<qint64> sent = 0;
    const TestServer server(
        [&](const Request&, Client& client) {
            client.sendHead(200, {"Content-Length: " + QByteArray::number(size)});
            while (sent < size && client.send(QByteArray(megabyte, 'x')))
                sent += megabyte;
        },
        secure);
    qint64 received = 0, mostUnderWay = 0;
    const auto take = [&](const QByteArray& piece) {
        if (received == 0)
            std::this_thread::sleep_for(1s);
        if (received > size - 2 * megabyte) // so that the server closes first
            std::this_thread::sleep_for(2ms);
        received += piece.size();
        mostUnderWay = std::max(mostUnderWay, sent - received);
    };
    BoundedHTTP::stream({server.address()}, {size, 20s, std::nullopt}, {[](const HTTPHead&) {}, take});
    EXPECT_EQ(received, size);
    EXPECT_LT(mostUnderWay, size / 2); // the system's buffers hold some
}

TEST(BoundedHTTPTests, speaksToNoServerWithAWrongCertificate)
{
    using enum TestServer::Secure::Certificate;
    for (const auto certificate : {valid, forAnotherHost, untrusted}) {
        const TestServer server(TestServer::answering(200, "fine"), {secure.host, certificate});
        EXPECT_EQ(
            failureOf(post(server)), certificate == valid ? std::nullopt : std::optional(HTTPError::transportFailure));
        EXPECT_EQ(server.requests().size(), certificate == valid ? 1 : 0);
    }
}

TEST(BoundedHTTPTests, tellsOfTheCertificateThoughAnotherAddressIsSilent)
{
    const TestServer server(
        TestServer::answering(200, "fine"), {u"localhost"_s, TestServer::Secure::Certificate::untrusted});
    try {
        BoundedHTTP::fetch({server.address()}, patient);
        ADD_FAILURE() << "it trusts anybody";
    } catch (const Error<HTTPError>& error) {
        EXPECT_EQ(error.sentence(), u"The server’s certificate isn’t trusted."_s);
    }
}

TEST(BoundedHTTPTests, triesTheNextAddressWhereAServerIsSilent)
{
    QTcpServer silent, next;
    ASSERT_TRUE(silent.listen(QHostAddress::LocalHost));
    if (!next.listen(QHostAddress::LocalHostIPv6, silent.serverPort()))
        GTEST_SKIP() << "This machine has one address only";
    std::jthread request([address = u"https://localhost:%1/"_s.arg(silent.serverPort())](std::stop_token stop) {
        EXPECT_EQ(errorOf<HTTPError>([&] { BoundedHTTP::fetch({*Address::parse(address)}, patient, stop); }),
            HTTPError::cancelled);
    });
    EXPECT_TRUE(next.waitForNewConnection(int(patient.idle.count())));
}

TEST(BoundedHTTPTests, reachesThisMachinePastTheProxy)
{
    const TestServer proxy(TestServer::answering(200, "remote"), secure);
    const TestServer local(TestServer::answering(200, "local"));
    for (const auto host : {"127.0.0.1"_L1, "localhost"_L1}) {
        const QString address = QString(local.address().text()).replace("127.0.0.1"_L1, host);
        EXPECT_EQ(BoundedHTTP::fetch({*Address::parse(address)}, patient).body, "local");
    }
}
