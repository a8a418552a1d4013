#pragma once

#include "Json/JsonCoding.h"

namespace Json {

template <typename Type>
inline constexpr bool isList = false;
template <typename Item>
inline constexpr bool isList<QList<Item>> = true;

template <typename Record>
void forEachListField(auto visit)
{
    if constexpr (HasFields<Record>) {
        const auto visitIfList = [&]<typename Member>(const Field<Record, Member>& field) {
            if constexpr (isList<Member>)
                visit(field);
        };
        std::apply([&](const auto&... fields) { (visitIfList(fields), ...); }, Record::jsonFields());
    }
}

// As decode, for a record with long lists. Their items are decoded as they come, so that the document never stands in
// memory as one tree: that takes more room than the record, and at the start every fresh page costs time. Of several
// faults in a document it may name another one than decode does.
template <typename Record>
Record decodeItemByItem(QByteArray document)
{
    Record taken{};
    forEachListField<Record>([&](const auto& field) { (taken.*field.member).clear(); });
    const auto take = [&taken](const QString& key, const Value& item) {
        bool isTaken = false;
        forEachListField<Record>([&]<typename Item>(const Field<Record, QList<Item>>& field) {
            if (key == QLatin1StringView(field.key)) {
                (taken.*field.member).append(read<Item>(item));
                isTaken = true;
            }
        });
        return isTaken;
    };

    auto record = read<Record>(parse(std::move(document), take));
    forEachListField<Record>([&](const auto& field) {
        if (!(taken.*field.member).isEmpty()) // else the record may have kept a default
            record.*field.member = std::move(taken.*field.member);
    });
    return record;
}

}
