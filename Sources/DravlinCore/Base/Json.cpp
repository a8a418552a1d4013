#include "Base/Json.h"

#include "Base/Numbers.h"
#include "Text/Utf8.h"

#include <rapidjson/memorystream.h>
#include <rapidjson/reader.h>

#include <cmath>

namespace {

// Builds the value from what the reader reports. A false answer ends the reading; `refusal` says why.
class Builder {
public:
    std::optional<Error<JsonError>> refusal;

    Json::Value takeRoot() { return std::move(m_root); }

    bool Null() { return add({nullptr}); }
    bool Bool(bool value) { return add({value}); }
    bool RawNumber(const char* text, rapidjson::SizeType length, bool)
    {
        return add({Json::Number::fromText(QByteArray(text, length))});
    }
    bool String(const char* text, rapidjson::SizeType length, bool)
    {
        const auto string = decodeUtf8({text, length}); // the reader lets an escaped half of a surrogate pair pass
        return string && add({*string});
    }

    bool StartArray() { return open({Json::Array()}); }
    bool EndArray(rapidjson::SizeType) { return close(); }
    bool StartObject() { return open({Json::Object()}); }
    bool EndObject(rapidjson::SizeType) { return close(); }
    bool Key(const char* text, rapidjson::SizeType length, bool)
    {
        const auto key = decodeUtf8({text, length});
        m_open.back().key = key.value_or(QString());
        return key.has_value();
    }

    // Numbers arrive as text only.
    bool Int(int) { Q_UNREACHABLE(); }
    bool Uint(unsigned) { Q_UNREACHABLE(); }
    bool Int64(int64_t) { Q_UNREACHABLE(); }
    bool Uint64(uint64_t) { Q_UNREACHABLE(); }
    bool Double(double) { Q_UNREACHABLE(); }

private:
    struct Container {
        Json::Value value;
        QString key; // of the member that comes next
    };

    bool open(Json::Value container)
    {
        if (m_open.size() == Json::maximumDepth)
            return refuse(Error(JsonError::tooDeep));
        m_open.push_back({std::move(container), {}});
        return true;
    }

    bool close()
    {
        Json::Value finished = std::move(m_open.back().value);
        m_open.pop_back();
        return add(std::move(finished));
    }

    bool add(Json::Value value)
    {
        if (m_open.empty()) {
            m_root = std::move(value);
            return true;
        }
        Container& container = m_open.back();
        if (auto* array = std::get_if<Json::Array>(&container.value.content)) {
            array->append(std::move(value));
            return true;
        }
        auto& object = std::get<Json::Object>(container.value.content);
        if (object.contains(container.key))
            return refuse(Error(JsonError::duplicateKey, {container.key}));
        object.insert(container.key, std::move(value));
        return true;
    }

    bool refuse(const Error<JsonError>& error)
    {
        refusal = error;
        return false;
    }

    std::vector<Container> m_open;
    Json::Value m_root;
};

class Writer {
public:
    Writer(Json::Layout layout, Json::Slashes slashes) : m_layout(layout), m_slashes(slashes) { }

    QByteArray takeText() { return std::move(m_text); }

    void write(const Json::Value& value)
    {
        std::visit([this](const auto& content) { write(content); }, value.content);
    }

private:
    void write(std::nullptr_t) { m_text += "null"; }
    void write(bool value) { m_text += value ? "true" : "false"; }
    void write(const Json::Number& number) { m_text += number.text(); }

    void write(const QString& text)
    {
        m_text += '"';
        for (const char byte : text.toUtf8()) {
            if (byte == '"' || byte == '\\' || (byte == '/' && m_slashes == Json::Slashes::escaped))
                m_text.append('\\').append(byte);
            else if (uchar(byte) < 0x20)
                writeControl(byte);
            else
                m_text += byte;
        }
        m_text += '"';
    }

    void writeControl(char byte)
    {
        constexpr QByteArrayView controls = "\b\f\n\r\t";
        if (const qsizetype index = controls.indexOf(byte); index >= 0)
            m_text.append('\\').append("bfnrt"[index]);
        else
            m_text.append("\\u").append(QByteArray::number(byte, 16).rightJustified(4, '0'));
    }

    void write(const Json::Array& array)
    {
        writeItems('[', array, ']', [this](auto item) { write(*item); });
    }

    void write(const Json::Object& object)
    {
        writeItems('{', object, '}', [this](auto item) {
            write(item.key());
            m_text += m_layout == Json::Layout::indented ? ": " : ":";
            write(item.value());
        });
    }

    template <typename Items>
    void writeItems(char start, const Items& items, char end, auto writeItem)
    {
        m_text += start;
        ++m_depth;
        for (auto item = items.begin(); item != items.end(); ++item) {
            if (item != items.begin())
                m_text += ',';
            beginLine();
            writeItem(item);
        }
        --m_depth;
        if (!items.isEmpty())
            beginLine();
        m_text += end;
    }

    void beginLine()
    {
        // Without an end to the indentation, half a megabyte of deep lists would become a quarter of a gigabyte.
        constexpr qsizetype deepestIndentation = 32;
        if (m_layout == Json::Layout::indented)
            m_text.append('\n').append(QByteArray(2 * std::min(m_depth, deepestIndentation), ' '));
    }

    const Json::Layout m_layout;
    const Json::Slashes m_slashes;
    qsizetype m_depth = 0;
    QByteArray m_text;
};

}

Json::Number::Number(double number)
{
    if (!std::isfinite(number))
        throw Error(JsonError::numberNotFinite);
    m_text = Numbers::text(number);
}

Json::Number Json::Number::fromText(const QByteArray& text)
{
    Number number;
    number.m_text = text;
    return number;
}

Json::Value Json::parse(const QByteArray& document)
{
    using namespace rapidjson;
    constexpr unsigned strictly = kParseValidateEncodingFlag | kParseNumbersAsStringsFlag | kParseIterativeFlag;
    Reader reader;
    MemoryStream stream(document.constData(), std::size_t(document.size()));
    Builder builder;
    const ParseResult result = reader.Parse<strictly>(stream, builder);
    if (builder.refusal)
        throw *builder.refusal;
    // The reader takes a NUL byte for the end.
    if (result.IsError() || stream.Tell() != std::size_t(document.size()))
        throw Error(JsonError::malformed, {qint64(result.IsError() ? result.Offset() : stream.Tell())});
    return builder.takeRoot();
}

QByteArray Json::text(const Value& value, Layout layout, Slashes slashes)
{
    Writer writer(layout, slashes);
    writer.write(value);
    return writer.takeText();
}
