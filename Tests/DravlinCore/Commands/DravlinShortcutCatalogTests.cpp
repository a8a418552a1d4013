#include "Commands/DravlinShortcutCatalog.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(DravlinShortcutCatalogTests, listsEveryShortcutUnderOneHeading)
{
    using Scope = DravlinShortcutDescriptor::Scope;
    QList<DravlinShortcutDescriptor> byScope;
    QList<qsizetype> counts;
    for (const Scope scope : allCases<Scope>()) {
        const auto shortcuts = DravlinShortcutCatalog::descriptors(scope);
        counts.append(shortcuts.size());
        byScope += shortcuts;
    }
    EXPECT_EQ(counts, QList<qsizetype>({12, 16, 8}));
    EXPECT_EQ(byScope, DravlinShortcutCatalog::all());
    EXPECT_EQ(rawValue(Scope::actions), u"Actions"_s);
    EXPECT_EQ(fromRawValue<Scope>(u"global"), std::nullopt);
}
