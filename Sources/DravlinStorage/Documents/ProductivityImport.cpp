#include "Documents/ProductivityImport.h"

#include "Text/NaturalOrder.h"

#include <QHash>

using enum ProductivityImportStrategy;

namespace {

template <typename Record>
QHash<QString, qsizetype> placesByIdentifier(const QList<Record>& records)
{
    QHash<QString, qsizetype> places;
    for (qsizetype place = 0; place < records.size(); ++place)
        places.insert(records[place].id, place);
    return places;
}

struct Counts {
    qsizetype added = 0;
    qsizetype updated = 0;
    qsizetype conflicts = 0;
};

template <typename Record>
Counts count(const QList<Record>& current, const QList<Record>& imported, ProductivityImportStrategy strategy)
{
    const auto places = placesByIdentifier(current);
    Counts counts;
    for (const Record& record : imported) {
        const auto place = places.find(record.id);
        if (place == places.end())
            ++counts.added;
        else if (current[*place] != record)
            ++(strategy == mergeKeepExisting ? counts.conflicts : counts.updated);
    }
    return counts;
}

template <typename Record>
void merge(
    QList<Record>& records, const QList<Record>& imported, ProductivityImportStrategy strategy, QString Record::*name)
{
    const auto places = placesByIdentifier(records);
    for (const Record& record : imported) {
        const auto place = places.find(record.id);
        if (place == places.end())
            records.append(record);
        else if (strategy == mergeOverwrite)
            records[*place] = record;
    }
    std::stable_sort(records.begin(), records.end(),
        [name](const Record& left, const Record& right) { return NaturalOrder::compare(left.*name, right.*name) < 0; });
}

}

ProductivityImportReport ProductivityImport::report(
    const ProductivityDocument& current, const ProductivityDocument& imported, ProductivityImportStrategy strategy)
{
    const Counts quicklinks = count(current.quicklinks, imported.quicklinks, strategy);
    const Counts snippets = count(current.snippets, imported.snippets, strategy);
    return {quicklinks.added, quicklinks.updated, quicklinks.conflicts, snippets.added, snippets.updated,
        snippets.conflicts};
}

ProductivityDocument ProductivityImport::result(
    const ProductivityDocument& current, const ProductivityDocument& imported, ProductivityImportStrategy strategy)
{
    if (strategy == replace)
        return imported;
    ProductivityDocument merged = current;
    merge(merged.quicklinks, imported.quicklinks, strategy, &Quicklink::title);
    merge(merged.snippets, imported.snippets, strategy, &Snippet::name);
    return merged;
}
