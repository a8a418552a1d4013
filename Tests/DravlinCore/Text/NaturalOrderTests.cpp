#include "Text/NaturalOrder.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(NaturalOrderTests, ordersNamesAsPeopleDo)
{
    const QString sorted[] = {u""_s, u" x"_s, u"_x"_s, u"2 items"_s, u"10 items"_s, u"Cafe"_s, u"café"_s, u"Cafes"_s,
        u"item"_s, u"item 2"_s, u"Item 10"_s, u"item 10 b"_s, u"Items"_s, u"Zebra"_s};
    for (std::size_t left = 0; left < std::size(sorted); ++left) {
        for (std::size_t right = 0; right < std::size(sorted); ++right) {
            EXPECT_EQ(NaturalOrder::compare(sorted[left], sorted[right]), left <=> right)
                << sorted[left].toStdString() << " / " << sorted[right].toStdString();
        }
    }
    EXPECT_EQ(NaturalOrder::compare(u"ITEM 007", u"item 7"), std::weak_ordering::equivalent);
}
