#pragma once

#include "Productivity/ProductivityDocument.h"

enum class ProductivityImportStrategy {
    replace,
    mergeKeepExisting, // where both have a record of one identifier, the current one stays
    mergeOverwrite
};

// What becomes of the archive's records. One that is there already, the same in every field, counts nowhere.
struct ProductivityImportReport {
    qsizetype quicklinksAdded = 0;
    qsizetype quicklinksUpdated = 0;
    qsizetype quicklinkConflicts = 0;
    qsizetype snippetsAdded = 0;
    qsizetype snippetsUpdated = 0;
    qsizetype snippetConflicts = 0;

    bool operator==(const ProductivityImportReport&) const = default;
};

namespace ProductivityImport {

ProductivityImportReport report(
    const ProductivityDocument& current, const ProductivityDocument& imported, ProductivityImportStrategy strategy);

// Merging sorts both lists by name; replacing keeps the archive's order.
ProductivityDocument result(
    const ProductivityDocument& current, const ProductivityDocument& imported, ProductivityImportStrategy strategy);

}
