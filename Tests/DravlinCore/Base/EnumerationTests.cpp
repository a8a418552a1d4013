#include "Base/Enumeration.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

enum class Fruit { apple, pear };

enum class ContentKind { text, fileURL };
template <>
inline constexpr std::array rawValues<ContentKind>{"text"_L1, "file_url"_L1};

TEST(EnumerationTests, standsAsText)
{
    EXPECT_EQ(rawValue(Fruit::pear), u"pear"_s);
    EXPECT_EQ(rawValue(ContentKind::fileURL), u"file_url"_s);
    EXPECT_EQ(fromRawValue<ContentKind>(u"file_url"), ContentKind::fileURL);
    EXPECT_EQ(fromRawValue<ContentKind>(u"fileURL"), std::nullopt);
    EXPECT_EQ(allCases<Fruit>(), (std::array{Fruit::apple, Fruit::pear}));
}
