#pragma once

#include "Json/JsonCoding.h"

namespace Json {

// Takes over the fields in which the two differ, and leaves the others as they are: somebody else may have changed them
// meanwhile.
template <HasFields Record>
void takeChangedFields(Record& record, const Record& before, const Record& after)
{
    const auto take = [&](const auto& field) {
        if (!(before.*field.member == after.*field.member))
            record.*field.member = after.*field.member;
    };
    std::apply([&](const auto&... fields) { (take(fields), ...); }, Record::jsonFields());
}

}
