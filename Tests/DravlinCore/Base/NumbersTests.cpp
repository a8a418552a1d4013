#include "Base/Numbers.h"

#include "Support/Testing.h"

#include <cmath>

using namespace Qt::StringLiterals;

TEST(NumbersTests, readsOneWholeDecimalNumber)
{
    EXPECT_EQ(Numbers::parse<double>("-1.5e3"), -1500);
    EXPECT_EQ(Numbers::parse<qint64>("-9223372036854775808"), std::numeric_limits<qint64>::min());
    EXPECT_EQ(Numbers::parse<quint8>("255"), 255);
    for (const char* refused : {"", " 1", "1 ", "1,5", "0x10", "inf", "nan", "1e400", "one"})
        EXPECT_FALSE(Numbers::parse<double>(refused)) << refused;
    EXPECT_FALSE(Numbers::parse<quint8>("256"));
    EXPECT_FALSE(Numbers::parse<quint8>("-1"));
}

TEST(NumbersTests, readsWhatPeopleType)
{
    const std::pair<QByteArray, double> cases[] = {{"+5", 5}, {"-.5", -0.5}, {"1.", 1}, {"2.5E-3", 0.0025},
        {"0x1F", 31}, {"1e400", HUGE_VAL}, {"-inf", -HUGE_VAL}};
    for (const auto& [text, number] : cases)
        EXPECT_EQ(Numbers::parseTyped(text), number) << text.toStdString();
    for (const QByteArray& refused : {""_ba, " 1"_ba, "1 "_ba, "1,5"_ba, "1e"_ba, "+-5"_ba, "1\0"_ba, "\xD9\xA3"_ba})
        EXPECT_FALSE(Numbers::parseTyped(refused)) << refused.toStdString();
}

TEST(NumbersTests, roundsForPeople)
{
    const std::pair<double, QByteArray> cases[] = {{0.1 + 0.2, "0.3"}, {1.0 / 3, "0.3333333333"}, {1e20, "1e+20"},
        {12'345'678'912.5, "1.234567891e+10"}, {-0.00001, "-1e-05"}, {5e-324, "4.940656458e-324"}};
    for (const auto& [number, text] : cases)
        EXPECT_EQ(Numbers::rounded(number, 10), text);
}
