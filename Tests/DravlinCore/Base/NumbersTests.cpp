#include "Base/Numbers.h"

#include "Support/Testing.h"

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
