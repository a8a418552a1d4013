#pragma once

#include "Base/Date.h"
#include "Base/Error.h"
#include "Base/Numbers.h"

#include <QByteArray>
#include <QList>
#include <QMap>
#include <QString>

#include <concepts>
#include <functional>
#include <optional>
#include <tuple>
#include <variant>

enum class JsonError {
    malformed, // carries the offset of the first byte that can't be right
    tooDeep,
    duplicateKey,
    missingKey,
    wrongType,
    unknownValue,
    numberNotFinite
};

// JSON, read strictly and written in one way only: the same value gives the same bytes on every machine, and checksums
// are taken over them.
namespace Json {

// Deeper nesting is refused when reading, so that no document can exhaust the stack.
inline constexpr int maximumDepth = 512;

// A number keeps its digits, so that none is lost between reading and writing.
class Number {
public:
    explicit Number(WholeNumber auto number) : m_text(QByteArray::number(number)) { }
    explicit Number(double number); // throws numberNotFinite
    static Number fromText(const QByteArray& text);

    const QByteArray& text() const { return m_text; }
    bool operator==(const Number&) const = default;

private:
    Number() = default;
    QByteArray m_text;
};

struct Value;
using Array = QList<Value>;
using Object = QMap<QString, Value>; // sorted by key

struct Value {
    std::variant<std::nullptr_t, bool, Number, QString, Array, Object> content = nullptr;

    // The content if it has this type; throws wrongType otherwise.
    template <typename Type>
    const Type& as() const
    {
        if (const Type* found = std::get_if<Type>(&content))
            return *found;
        throw Error(JsonError::wrongType);
    }
    bool isNull() const { return std::holds_alternative<std::nullptr_t>(content); }
    bool operator==(const Value&) const; // a default one here sends GCC 15 with Qt 6.11 in a circle
};

enum class Layout { compact, indented };
enum class Slashes { plain, escaped };

// Is offered each item of the lists in the outermost object, with the list's key. What it takes is left out of the
// value.
using TakeItem = std::function<bool(const QString& key, const Value& item)>;

Value parse(QByteArray document, const TakeItem& take = {});
QByteArray text(const Value& value, Layout layout = Layout::compact, Slashes slashes = Slashes::plain);

}
