#pragma once

#include <QString>

#include <optional>

struct JSContext;

// A global object with today's JavaScript and Intl, and nothing that reaches a file, a process or the network. It stays
// for as long as its process.
class JavaScriptContext {
public:
    explicit JavaScriptContext(quint32 maximumHeapBytes); // throws std::runtime_error

    void define(const char* name, const QString& text);

    struct Outcome {
        bool hasThrown;
        std::optional<QString> text; // the script's value, if it is one
    };
    // Nothing runs that the script leaves for later. The address stands in the stack traces that it can see.
    Outcome evaluate(const QString& script, const QByteArray& address);

private:
    JSContext* m_context;
};
