#include "Documents/ArchiveFile.h"

namespace {

Json::Number shortest(const Json::Number& number)
{
    if (Numbers::parse<qint64>(number.text())) // whose digits a double may not hold
        return number;
    const auto parsed = Numbers::parse<double>(number.text());
    return parsed ? Json::Number(*parsed) : number;
}

// The same content as our encoder writes it, which leaves out what has no value.
Json::Value rewritten(const Json::Value& value)
{
    if (const auto* number = std::get_if<Json::Number>(&value.content))
        return {shortest(*number)};
    if (const auto* array = std::get_if<Json::Array>(&value.content)) {
        Json::Array items;
        for (const Json::Value& item : *array)
            items.append(rewritten(item));
        return {items};
    }
    if (const auto* object = std::get_if<Json::Object>(&value.content)) {
        Json::Object fields;
        for (auto field = object->begin(); field != object->end(); ++field) {
            if (!field->isNull())
                fields.insert(field.key(), rewritten(*field));
        }
        return {fields};
    }
    return value;
}

}

bool isChecksumOfOwnFields(const QString& checksum, const Json::Value& payload)
{
    return checksum == SHA256::hex(Json::text(payload)) || checksum == SHA256::hex(Json::text(rewritten(payload)));
}
