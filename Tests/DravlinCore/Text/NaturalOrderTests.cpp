#include "Text/NaturalOrder.h"

#include "Support/Testing.h"

#include <QRandomGenerator>

#include <unicode/ucol.h>

#include <memory>
#include <thread>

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

// The quick answers must be the collator's own, or a sort would mix two orders. Several threads ask at once.
TEST(NaturalOrderTests, agreesWithTheCollatorOnAnyText)
{
    const auto compareRandomTexts = [](quint32 seed) {
        UErrorCode status = U_ZERO_ERROR;
        const std::unique_ptr<UCollator, decltype(&ucol_close)> collator(ucol_open("en", &status), ucol_close);
        ucol_setAttribute(collator.get(), UCOL_NUMERIC_COLLATION, UCOL_ON, &status);
        ucol_setAttribute(collator.get(), UCOL_STRENGTH, UCOL_SECONDARY, &status);

        constexpr QStringView units = u"aAbBzZ019 -_.~\t\u0001éß\u0301ł中";
        QRandomGenerator random(seed);
        const auto randomText = [&] {
            QString text;
            for (quint32 length = random.bounded(7); length > 0; --length)
                text += units[random.bounded(int(units.size()))];
            return text;
        };
        for (int round = 0; round < 50'000; ++round) {
            const QString left = randomText(), right = randomText();
            const auto expected =
                ucol_strcoll(collator.get(), left.toStdU16String().c_str(), -1, right.toStdU16String().c_str(), -1)
                <=> 0;
            ASSERT_EQ(NaturalOrder::compare(left, right), expected)
                << left.toStdString() << " / " << right.toStdString();
        }
    };
    std::vector<std::jthread> threads;
    for (quint32 seed = 1; seed <= 4; ++seed)
        threads.emplace_back(compareRandomTexts, seed);
}
