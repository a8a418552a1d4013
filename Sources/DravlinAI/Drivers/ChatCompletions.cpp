#include "Drivers/ChatCompletions.h"

#include "Providers/AIProviderValidator.h"

using namespace Qt::StringLiterals;

namespace {

struct OpenAICompatibleRequest {
    struct Message {
        AIChatRole role;
        QString content;

        static constexpr auto jsonFields()
        {
            return std::tuple(Json::Field("role", &Message::role), Json::Field("content", &Message::content));
        }
    };

    QString model;
    QList<Message> messages = {};
    bool stream = false;

    static constexpr auto jsonFields()
    {
        using Self = OpenAICompatibleRequest;
        return std::tuple(Json::Field("model", &Self::model), Json::Field("messages", &Self::messages),
            Json::Field("stream", &Self::stream));
    }
};

struct OpenAICompatibleResponse {
    struct Message {
        QString content;

        static constexpr auto jsonFields() { return std::tuple(Json::Field("content", &Message::content)); }
    };
    struct Choice {
        std::optional<Message> message;
        std::optional<QString> text; // of older servers

        static constexpr auto jsonFields()
        {
            return std::tuple(Json::Field("message", &Choice::message), Json::Field("text", &Choice::text));
        }
    };

    QList<Choice> choices;

    static constexpr auto jsonFields()
    {
        return std::tuple(Json::Field("choices", &OpenAICompatibleResponse::choices));
    }
};

// People enter the base of the interface, or the whole address.
Address requestAddress(const Address& endpoint)
{
    constexpr auto ending = "/chat/completions"_L1;
    AddressComponents parts = endpoint.components();
    if (parts.path.endsWith(u'/'))
        parts.path.chop(1);
    if (QString::fromUtf8(QByteArray::fromPercentEncoding(parts.path.toUtf8())).toLower().endsWith(ending))
        return endpoint;
    parts.path += ending;
    return Address::parse(parts.text()).value();
}

}

bool ChatCompletions::maySend(const AIProviderRequest& request, const AIProviderConfiguration& configuration)
{
    // The rules of a provider include those of its endpoint and, once it is on, the disclosure.
    return AIProviderValidator::isValid(configuration) && AIProviderValidator::isValid(request)
        && configuration.isEnabled && configuration.capabilities.contains(request.capability);
}

HTTPRequest ChatCompletions::httpRequest(const AIProviderRequest& request, const AIProviderConfiguration& configuration)
{
    OpenAICompatibleRequest body{configuration.model};
    for (const AIChatMessage& message : request.messages)
        body.messages.append({message.role, message.content});
    return {requestAddress(Address::parse(configuration.endpoint).value()),
        {{"Content-Type", "application/json"}, {"Accept", "application/json"}},
        Json::encode(body, Json::Layout::compact, Json::Slashes::escaped)};
}

QString ChatCompletions::answerText(const QByteArray& body)
{
    const auto choices = Json::decode<OpenAICompatibleResponse>(body).choices;
    if (choices.isEmpty())
        return {};
    const auto& first = choices.first();
    return first.message ? first.message->content : first.text.value_or(QString());
}

QString ChatCompletions::refusal(int status)
{
    switch (status) {
    case 401:
    case 403:
        return u"The server asks for a valid key."_s;
    case 404:
        return u"The server doesn’t know this endpoint or this model."_s;
    case 429:
        return u"The server takes no more requests for now."_s;
    case 503:
        return u"The server isn’t ready. It may still be loading the model: try again in a moment."_s;
    default:
        return u"The server returned HTTP %1."_s.arg(status);
    }
}
