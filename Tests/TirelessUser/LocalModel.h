#pragma once

#include "Support/TestServer.h"

#include <QString>

// The language model that somebody runs on their own machine, set up as Dravlin's AI provider. How it answers is what
// the question asks for.
class LocalModel {
public:
    enum class Manner { soon, late, badly, never };

    LocalModel();

    static QString question(const QString& word, Manner manner);
    // Names the words of all questions in the last message.
    static QString answerTo(const QString& message);

private:
    static void answer(const TestServer::Request& request, TestServer::Client& client);

    const TestServer m_server{answer};
};
