#include "JavaScriptContext.h"

#include <js/CompilationAndEvaluation.h>
#include <js/Initialization.h>
#include <js/LocaleSensitive.h>
#include <js/SourceText.h>
#include <jsapi.h>
#include <jsfriendapi.h>

#include <stdexcept>

namespace {

const char16_t* units(const QString& text) { return reinterpret_cast<const char16_t*>(text.utf16()); }

JSContext* newContext(quint32 maximumHeapBytes)
{
    JSContext* const context = JS_Init() ? JS_NewContext(maximumHeapBytes) : nullptr;
    const bool isReady = context && js::UseInternalJobQueues(context) && JS::InitSelfHostedCode(context)
        && JS_SetDefaultLocale(JS_GetRuntime(context), "en-US"); // as LANG says; the engine asks nobody
    if (!isReady)
        throw std::runtime_error("The JavaScript engine can't start");
    return context;
}

// Later engines have them anyway, and no name for this.
template <class Options>
void allowWeakReferences(Options& options)
{
    if constexpr (requires { options.getWeakRefsEnabled(); })
        options.setWeakRefsEnabled(decltype(options.getWeakRefsEnabled())::EnabledWithoutCleanupSome);
}

std::optional<QString> textOf(JSContext* context, const JS::Value& value)
{
    if (!value.isString())
        return std::nullopt;
    JSString* const string = value.toString();
    QString text(qsizetype(JS_GetStringLength(string)), Qt::Uninitialized);
    const mozilla::Range room(reinterpret_cast<char16_t*>(text.data()), std::size_t(text.size()));
    const bool isSound = JS_CopyStringChars(context, room, string) && text.isValidUtf16();
    return isSound ? std::optional(text) : std::nullopt;
}

}

JavaScriptContext::JavaScriptContext(quint32 maximumHeapBytes) : m_context(newContext(maximumHeapBytes))
{
    static constexpr JSClass type{
        "global", JSCLASS_GLOBAL_FLAGS, &JS::DefaultGlobalClassOps, nullptr, nullptr, nullptr};
    JS::RealmOptions options;
    allowWeakReferences(options.creationOptions());
    JSObject* const global = JS_NewGlobalObject(m_context, &type, nullptr, JS::FireOnNewGlobalHook, options);
    if (!global)
        throw std::runtime_error("JavaScript has no memory for its global object");
    JS::EnterRealm(m_context, global); // which keeps it alive
}

void JavaScriptContext::define(const char* name, const QString& text)
{
    JS::RootedObject global(m_context, JS::CurrentGlobalOrNull(m_context));
    JS::RootedString value(m_context, JS_NewUCStringCopyN(m_context, units(text), std::size_t(text.size())));
    if (!value || !JS_DefineProperty(m_context, global, name, value, JSPROP_ENUMERATE))
        throw std::runtime_error("JavaScript has no memory for a text");
}

JavaScriptContext::Outcome JavaScriptContext::evaluate(const QString& script, const QByteArray& address)
{
    JS::CompileOptions options(m_context);
    options.setFileAndLine(address.constData(), 1);
    JS::SourceText<char16_t> source;
    JS::RootedValue value(m_context);
    const bool isDone = source.init(m_context, units(script), std::size_t(script.size()), JS::SourceOwnership::Borrowed)
        && JS::Evaluate(m_context, options, source, &value);
    const auto text = isDone ? textOf(m_context, value) : std::nullopt;
    JS_ClearPendingException(m_context);
    return {!isDone, text};
}
