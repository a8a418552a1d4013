#include "Base/Date.h"

#include "Support/Testing.h"

#include <limits>

using namespace Qt::StringLiterals;

TEST(DateTests, standsInDocumentsCutToWholeSeconds)
{
    const std::pair<double, QString> cases[] = {
        {0, u"1970-01-01T00:00:00Z"_s},
        {1'738'315'800.999999, u"2025-01-31T09:30:00Z"_s},
        {-0.5, u"1969-12-31T23:59:59Z"_s},
        {951'782'400, u"2000-02-29T00:00:00Z"_s},
        {-62'167'219'200, u"0000-01-01T00:00:00Z"_s},
        {253'402'300'799.9, u"9999-12-31T23:59:59Z"_s},
    };
    for (const auto& [seconds, text] : cases) {
        EXPECT_EQ(ISO8601::text(*dateFromSeconds(seconds)), text);
        EXPECT_EQ(secondsFromDate(*ISO8601::date(text)), std::floor(seconds));
    }
    for (const double seconds : {253'402'300'800.0, 2.07e12, -62'167'219'201.0, -9e12})
        EXPECT_EQ(errorOf<DateError>([=] { ISO8601::text(*dateFromSeconds(seconds)); }), DateError::outOfRange)
            << seconds;
}

TEST(DateTests, readsItsOwnFormAlone)
{
    const QString refused[] = {u""_s, u"2025-01-31"_s, u"2025-01-31T09:30:00"_s, u"2025-01-31T09:30:00.5Z"_s,
        u"2025-01-31T09:30:00+00:00"_s, u"2025-01-31t09:30:00z"_s, u"2025-02-29T09:30:00Z"_s, u"2025-01-31T24:00:00Z"_s,
        u"2025-01-31T09:30:00Z\n"_s, u"٢٠٢٥-01-31T09:30:00Z"_s};
    for (const QString& text : refused)
        EXPECT_FALSE(ISO8601::date(text)) << text.toStdString();
}

TEST(DateTests, takesSecondsThatADateCanHold)
{
    for (const double seconds : {1e300, -1e300, 1e13, std::numeric_limits<double>::infinity(), std::nan("")})
        EXPECT_FALSE(dateFromSeconds(seconds)) << seconds;
    for (const double seconds : {0.0, -12.25, 1'738'315'800.123456})
        EXPECT_EQ(secondsFromDate(*dateFromSeconds(seconds)), seconds);
}
