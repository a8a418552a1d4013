#include "ModelServer.h"

#include <QCoreApplication>
#include <QProcess>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

// What the self-checks may send, the model first, and what they need back.
const std::pair<QString, QString> exchanges[] = {
    {u"acceptance-local-model\nuser: Dravlin local acceptance"_s, u"local-fixture-ok"_s},
    {u"acceptance-ai-model\nuser: acceptance ask"_s, u"ask-ok"_s},
    {u"acceptance-ai-model\nuser: chat first"_s, u"chat-one"_s},
    {u"acceptance-ai-model\nuser: chat first\nassistant: chat-one\nuser: chat second"_s, u"chat-two"_s},
    {u"acceptance-ai-model\nsystem: You are Dravlin Planner.*\nuser: acceptance plan"_s, u"plan-only-ok"_s},
    {u"acceptance-ai-model\nuser: Translate .* into Arabic.*\nDravlin explicit translation acceptance\n.*"_s,
        u"translation-ok"_s},
    {u"acceptance-ai-model\nuser: .*Summarize the visible text.*<screen-text>\nVisible acceptance text.*"_s,
        u"screen-ok"_s},
};

void serve(const TestServer::Request& request, TestServer::Client& client)
{
    if (request.target == "/redirect/v1/chat/completions")
        return client.answer(302, {}, {"Location: /v1/chat/completions"});
    if (request.target != "/v1/chat/completions" || request.headers.contains("authorization"))
        return client.answer(400, {});
    const QString model = Json::parse(request.body).as<Json::Object>().value(u"model"_s).as<QString>();
    const QString sent = model + u'\n' + ModelServer::messagesOf(request).join(u'\n');
    for (const auto& [pattern, reply] : exchanges) {
        if (sent.contains(QRegularExpression(QRegularExpression::anchoredPattern("(?s)"_L1 + pattern))))
            return client.answer(200, ModelServer::answer(reply));
    }
    client.answer(400, {});
}

}

// Runs a command with one more argument: the endpoint of the server that the self-checks of AI requests need.
//
//     WithModelServer Dravlin --m7-local-model-smoke
int main(int argumentCount, char** arguments)
{
    const QCoreApplication application(argumentCount, arguments);
    const TestServer server(serve);
    const QStringList command = application.arguments() << server.address(u"/v1"_s).text();
    return QProcess::execute(command.value(1), command.mid(2));
}
