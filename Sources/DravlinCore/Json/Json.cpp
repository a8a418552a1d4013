#include "Json/Json.h"

#include "Base/Numbers.h"
#include "Text/Utf8.h"

#include <QHash>

#include <rapidjson/reader.h>

#include <cmath>

namespace {

// Builds the value from what the reader reports. A false answer ends the reading; `refusal` says why.
class Builder {
public:
    explicit Builder(const Json::TakeItem& take) : m_take(take) { }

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
        auto string = decodeUtf8({text, length});
        return string && add({std::move(*string)});
    }

    bool StartArray() { return open({Json::Array()}); }
    bool EndArray(rapidjson::SizeType) { return close(); }
    bool StartObject() { return open({Json::Object()}); }
    bool EndObject(rapidjson::SizeType) { return close(); }
    bool Key(const char* text, rapidjson::SizeType length, bool)
    {
        std::optional<QString>& key = m_knownKeys[{text, length}];
        if (!key)
            key = decodeUtf8({text, length});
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
            if (!isTaken(value))
                array->append(std::move(value));
            return true;
        }
        auto& object = std::get<Json::Object>(container.value.content);
        const qsizetype sizeBefore = object.size();
        object[container.key] = std::move(value);
        return object.size() > sizeBefore || refuse(Error(JsonError::duplicateKey, {container.key}));
    }

    bool isTaken(const Json::Value& item) const
    {
        return m_take && m_open.size() == 2 && std::holds_alternative<Json::Object>(m_open.front().value.content)
            && m_take(m_open.front().key, item);
    }

    bool refuse(const Error<JsonError>& error)
    {
        refusal = error;
        return false;
    }

    const Json::TakeItem& m_take;
    std::vector<Container> m_open;
    Json::Value m_root;
    QHash<QByteArrayView, std::optional<QString>> m_knownKeys; // the records of a list share theirs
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
        const auto needsEscape = [this](char byte) {
            return uchar(byte) < 0x20 || byte == '"' || byte == '\\'
                || (byte == '/' && m_slashes == Json::Slashes::escaped);
        };
        const QByteArray bytes = text.toUtf8();
        for (auto start = bytes.begin(); start != bytes.end();) {
            const auto end = std::find_if(start, bytes.end(), needsEscape);
            m_text.append(start, end - start);
            if (end == bytes.end())
                break;
            writeEscaped(*end);
            start = end + 1;
        }
        m_text += '"';
    }

    void writeEscaped(char byte)
    {
        constexpr QByteArrayView withShortForm = "\"\\/\b\f\n\r\t";
        if (const qsizetype index = withShortForm.indexOf(byte); index >= 0)
            m_text.append('\\').append("\"\\/bfnrt"[index]);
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

bool Json::Value::operator==(const Value&) const = default;

Json::Value Json::parse(QByteArray document, const TakeItem& take)
{
    using namespace rapidjson;
    constexpr QByteArrayView byteOrderMark = "\xEF\xBB\xBF"; // with which some editors begin a file
    if (document.startsWith(byteOrderMark))
        std::fill_n(document.data(), byteOrderMark.size(), ' ');
    // The builder checks the encoding, and more strictly: the reader lets an escaped half of a surrogate pair pass.
    constexpr unsigned flags = kParseInsituFlag | kParseNumbersAsStringsFlag | kParseIterativeFlag;
    Reader reader;
    InsituStringStream stream(document.data()); // texts are unescaped where they stand, and stay there
    Builder builder(take);
    const ParseResult result = reader.Parse<flags>(stream, builder);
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
