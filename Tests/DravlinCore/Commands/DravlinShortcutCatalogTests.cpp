#include "Commands/DravlinShortcutCatalog.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(DravlinShortcutCatalogTests, listsEveryShortcutUnderOneHeading)
{
    using Scope = DravlinShortcutDescriptor::Scope;
    QList<DravlinShortcutDescriptor> byScope;
    for (const Scope scope : allCases<Scope>())
        byScope += DravlinShortcutCatalog::descriptors(scope);
    EXPECT_EQ(byScope, DravlinShortcutCatalog::all());
    EXPECT_EQ(rawValue(Scope::actions), u"Actions"_s);
    EXPECT_EQ(fromRawValue<Scope>(u"global"), std::nullopt);
}

// Else both would run.
TEST(DravlinShortcutCatalogTests, givesEachKeyOneMeaning)
{
    std::map<QString, QString> meanings;
    for (const DravlinShortcutDescriptor& shortcut : DravlinShortcutCatalog::all()) {
        QString chord = shortcut.keys;
        std::ranges::sort(chord); // "⌥⇧K" is "⇧⌥K"
        const auto [first, isNew] = meanings.emplace(chord, shortcut.id);
        EXPECT_TRUE(isNew) << shortcut.id.toStdString() << " has the keys of " << first->second.toStdString();
    }
}
