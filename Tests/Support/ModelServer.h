#pragma once

#include "TestServer.h"
#include "Json/JsonCoding.h"

// Scripts that make a TestServer a language model.
namespace ModelServer {

inline QByteArray answer(const QString& text)
{
    return R"({"id":"1","model":"its own","choices":[{"message":{"role":"assistant","content":)" + Json::encode(text)
        + "}}]}";
}

// Each as "user: Hello".
inline QStringList messagesOf(const TestServer::Request& request)
{
    const Json::Value messages = Json::parse(request.body).as<Json::Object>().value(QStringLiteral("messages"));
    QStringList lines;
    for (const auto& message : Json::read<QList<QMap<QString, QString>>>(messages))
        lines.append(message[QStringLiteral("role")] + QLatin1StringView(": ") + message[QStringLiteral("content")]);
    return lines;
}

inline TestServer::Script saying(const QString& text) { return TestServer::answering(200, answer(text)); }

}
