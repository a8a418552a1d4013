#pragma once

#include "Json/Json.h"

#include <set>

// How values of our own types stand in JSON. A record lists its fields once, for reading and writing alike:
//
//     struct Quicklink {
//         QString title;
//         std::optional<QString> hotkey;
//
//         static constexpr auto jsonFields()
//         {
//             return std::tuple(Json::Field("title", &Quicklink::title), Json::Field("hotkey", &Quicklink::hotkey));
//         }
//     };
//
//     const QByteArray bytes = Json::encode(quicklink);
//     const auto same = Json::decode<Quicklink>(bytes);
//
// Reading ignores keys that the record doesn't list. A listed key must be there with a value of its type; an optional
// one may also be missing or null, and is left out when writing. An enumeration stands as its raw value, a Date as
// ISO 8601. A type with a form of its own has the members `Json::Value toJson() const` and
// `static Type fromJson(const Json::Value&)`.
namespace Json {

// Null counts as missing.
enum class IfMissing { fail, keepDefault };

template <typename Record, typename Member>
struct Field {
    constexpr Field(const char* fieldKey, Member Record::*fieldMember, IfMissing policy = IfMissing::fail)
        : key(fieldKey), member(fieldMember), ifMissing(policy)
    {
    }

    const char* key;
    Member Record::*member;
    IfMissing ifMissing;
};

template <typename Type>
inline constexpr bool isOptional = false;
template <typename Type>
inline constexpr bool isOptional<std::optional<Type>> = true;

template <typename Type>
concept Plain = std::same_as<Type, bool> || std::same_as<Type, QString>;
template <typename Type>
concept Numeric = WholeNumber<Type> || std::same_as<Type, double>;
template <typename Type>
concept Enumerated = std::is_enum_v<Type>;
template <typename Type>
concept HasOwnForm = requires(const Type& value)
{
    value.toJson();
};
template <typename Type>
concept HasFields = requires
{
    Type::jsonFields();
};

// Stands for a value of any type.
template <typename...>
struct Anything {
    template <typename Type>
    operator Type() const;
};

// A member that isn't listed would be lost between writing and reading.
template <typename Record, typename... Members>
constexpr bool listsEachMember(const std::tuple<Field<Record, Members>...>&)
{
    return !requires { Record{Anything<Members>()..., Anything()}; };
}

template <typename Type>
struct Coding;

template <typename Type>
Type read(const Value& value)
{
    return Coding<Type>::read(value);
}
template <typename Type>
Value write(const Type& value)
{
    return Coding<Type>::write(value);
}

template <typename Type>
Type decode(const QByteArray& document)
{
    return read<Type>(parse(document));
}

template <typename Type>
QByteArray encode(const Type& value, Layout layout = Layout::compact, Slashes slashes = Slashes::plain)
{
    return text(write(value), layout, slashes);
}

template <Plain Type>
struct Coding<Type> {
    static Type read(const Value& value) { return value.as<Type>(); }
    static Value write(const Type& value) { return {value}; }
};

template <Numeric Type>
struct Coding<Type> {
    static Type read(const Value& value)
    {
        const auto number = Numbers::parse<Type>(value.as<Number>().text());
        if (!number)
            throw Error(JsonError::wrongType);
        return *number;
    }
    static Value write(Type value) { return {Number(value)}; }
};

template <>
struct Coding<Date> {
    static Date read(const Value& value)
    {
        const auto date = ISO8601::date(value.as<QString>());
        if (!date)
            throw Error(JsonError::wrongType);
        return *date;
    }
    static Value write(Date value) { return {ISO8601::text(value)}; }
};

template <Enumerated Type>
struct Coding<Type> {
    static Type read(const Value& value)
    {
        const QString& text = value.as<QString>();
        const auto found = fromRawValue<Type>(text);
        if (!found)
            throw Error(JsonError::unknownValue, {text});
        return *found;
    }
    static Value write(Type value) { return {rawValue(value)}; }
};

template <typename Item>
struct Coding<QList<Item>> {
    static QList<Item> read(const Value& value)
    {
        QList<Item> items;
        for (const Value& item : value.as<Array>())
            items.append(Json::read<Item>(item));
        return items;
    }
    static Value write(const QList<Item>& items)
    {
        Array array;
        for (const Item& item : items)
            array.append(Json::write(item));
        return {array};
    }
};

// Order carries no meaning when reading, and repeated values count once.
template <typename Item>
struct Coding<std::set<Item>> {
    static std::set<Item> read(const Value& value)
    {
        const QList<Item> items = Json::read<QList<Item>>(value);
        return std::set<Item>(items.begin(), items.end());
    }
    static Value write(const std::set<Item>& items) { return Json::write(QList<Item>(items.begin(), items.end())); }
};

template <typename Item>
struct Coding<QMap<QString, Item>> {
    static QMap<QString, Item> read(const Value& value)
    {
        QMap<QString, Item> items;
        const Object& object = value.as<Object>();
        for (auto item = object.begin(); item != object.end(); ++item)
            items.insert(item.key(), Json::read<Item>(item.value()));
        return items;
    }
    static Value write(const QMap<QString, Item>& items)
    {
        Object object;
        for (auto item = items.begin(); item != items.end(); ++item)
            object.insert(item.key(), Json::write(item.value()));
        return {object};
    }
};

template <HasOwnForm Type>
struct Coding<Type> {
    static Type read(const Value& value) { return Type::fromJson(value); }
    static Value write(const Type& value) { return value.toJson(); }
};

template <HasFields Record>
struct Coding<Record> {
    static_assert(listsEachMember(Record::jsonFields()), "jsonFields() leaves out a member");

    static Record read(const Value& value)
    {
        const Object& object = value.as<Object>();
        Record record{};
        std::apply([&](const auto&... fields) { (readField(object, fields, record), ...); }, Record::jsonFields());
        return record;
    }
    static Value write(const Record& record)
    {
        Object object;
        std::apply([&](const auto&... fields) { (writeField(record, fields, object), ...); }, Record::jsonFields());
        return {object};
    }

private:
    template <typename Member>
    static void readField(const Object& object, const Field<Record, Member>& field, Record& record)
    {
        const QString key = QString::fromUtf8(field.key);
        const auto found = object.constFind(key);
        const bool isMissing = found == object.constEnd();
        if (isMissing || found->isNull()) {
            if (field.ifMissing == IfMissing::keepDefault)
                return;
            if constexpr (isOptional<Member>) {
                record.*field.member = std::nullopt;
                return;
            }
            throw Error(isMissing ? JsonError::missingKey : JsonError::wrongType, {key});
        }
        try {
            if constexpr (isOptional<Member>)
                record.*field.member = Json::read<typename Member::value_type>(*found);
            else
                record.*field.member = Json::read<Member>(*found);
        } catch (const Error<JsonError>& error) {
            if (!error.details.empty())
                throw;
            throw Error(error.kind, {key}); // the log should tell where
        }
    }

    template <typename Member>
    static void writeField(const Record& record, const Field<Record, Member>& field, Object& object)
    {
        const Member& member = record.*field.member;
        if constexpr (isOptional<Member>) {
            if (member)
                object.insert(QString::fromUtf8(field.key), Json::write(*member));
        } else {
            object.insert(QString::fromUtf8(field.key), Json::write(member));
        }
    }
};

}
