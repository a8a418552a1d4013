#include "LocalModel.h"

#include "Providers/AIProviderConfigurationStore.h"
#include "Support/ModelServer.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

constexpr const char* manners[] = {"soon", "late", "badly", "never"};

// As the templates of many models demand it.
bool doSpeakersTakeTurns(const QStringList& messages)
{
    QString speaker;
    for (const QString& message : messages) {
        if (message.section(u':', 0, 0) == std::exchange(speaker, message.section(u':', 0, 0)))
            return false;
    }
    return true;
}

}

LocalModel::LocalModel()
{
    AIProviderConfigurationStore(AIProviderStorePaths::applicationSupport())
        .upsert({.id = {u"own"_s},
            .displayName = u"My model"_s,
            .driverID = AIProviderDriverID::localOpenAICompatible,
            .endpoint = m_server.address(u"/v1"_s).text(),
            .model = u"small"_s,
            .isEnabled = true});
}

QString LocalModel::question(const QString& word, Manner manner)
{
    return word + u' ' + QString::fromLatin1(manners[std::size_t(manner)]);
}

QString LocalModel::answerTo(const QString& message)
{
    static const QRegularExpression question(u"([a-z]{8}) (soon|late|badly|never)"_s);
    QStringList words;
    for (auto found = question.globalMatch(message); found.hasNext();)
        words.append(found.next().captured(1));
    return "All about "_L1 + words.join(" and "_L1);
}

void LocalModel::answer(const TestServer::Request& request, TestServer::Client& client)
{
    const QStringList messages = ModelServer::messagesOf(request);
    const QString& asked = messages.last();
    if (!doSpeakersTakeTurns(messages))
        return client.answer(400, R"({"error":{"message":"Conversation roles must alternate"}})");
    if (asked.contains(" never"_L1))
        return client.stall();
    if (asked.contains(" late"_L1) && !client.pause(std::chrono::milliseconds(1'500)))
        return;
    if (asked.contains(" badly"_L1))
        return client.answer(500, R"({"error":{"message":"Out of memory"}})");
    client.answer(200, ModelServer::answer(answerTo(asked)));
}
