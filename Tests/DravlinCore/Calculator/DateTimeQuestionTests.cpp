#include "Calculator/LocalCalculator.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;
using enum CalculatorError;

TEST(DateTimeQuestionTests, tellsTheTimeElsewhere)
{
    const Date winter = *ISO8601::date(u"2026-01-01T18:30:05Z"_s);
    const Date summer = *ISO8601::date(u"2026-07-01T18:30:05Z"_s);
    const struct {
        Date now;
        CalculationResult result;
    } cases[] = {
        {winter, {u"time in utc"_s, u"2026-01-01 18:30:05 GMT"_s, u"GMT"_s}},
        {winter, {u"Time In  Europe/Paris"_s, u"2026-01-01 19:30:05 CET"_s, u"Europe/Paris"_s}},
        {summer, {u"time in Europe/Paris"_s, u"2026-07-01 20:30:05 CEST"_s, u"Europe/Paris"_s}},
        {winter, {u"date in Asia/Tokyo"_s, u"2026-01-02 Friday JST"_s, u"Asia/Tokyo"_s}},
        {winter, {u"time in pst"_s, u"2026-01-01 10:30:05 PST"_s, u"America/Los_Angeles"_s}},
        {summer, {u"time in est"_s, u"2026-07-01 14:30:05 EDT"_s, u"America/New_York"_s}},
        {summer, {u"time in EST"_s, u"2026-07-01 13:30:05 EST"_s, u"EST"_s}}, // a zone has exactly this name
        {summer, {u"time in gmt"_s, u"2026-07-01 18:30:05 GMT"_s, u"GMT"_s}},
    };
    for (const auto& [now, result] : cases)
        EXPECT_EQ(LocalCalculator::evaluate(result.title, now), result) << result.title.toStdString();

    // QTimeZone alone takes each of these for a zone.
    for (const QString& name : {u"Narnia"_s, u"Europe"_s, u"PST8"_s, u"UTC+3"_s, u"posix/Europe/Paris"_s,
             u"./Europe/Paris"_s, u"localtime"_s, u"Europe/Paris\u00A0x"_s})
        EXPECT_EQ(
            errorOf<CalculatorError>([&] { LocalCalculator::evaluate(u"time in "_s + name, winter); }), invalidTimeZone)
            << name.toStdString();
}

TEST(DateTimeQuestionTests, movesThePresentMoment)
{
    const Date now = *ISO8601::date(u"2026-01-01T00:00:00Z"_s) + std::chrono::milliseconds(700);
    const std::pair<QString, QString> cases[] = {
        {u"Now + 2 hours"_s, u"2026-01-01T02:00:00Z"_s},
        {u"now - 1.5  day"_s, u"2025-12-30T12:00:00Z"_s},
        {u"now + 300 ms"_s, u"2026-01-01T00:00:01Z"_s},
        {u"now + -1 s"_s, u"2025-12-31T23:59:59Z"_s},
    };
    for (const auto& [question, value] : cases)
        EXPECT_EQ(
            LocalCalculator::evaluate(question, now), CalculationResult({question, value, u"Date/time arithmetic"_s}));

    for (const QString& question : {u"now + 5"_s, u"now + 5 lightyears"_s, u"now + 5 km"_s, u"now + 1 hour 5"_s,
             u"now + five h"_s, u"now + inf h"_s, u"now - nan h"_s, u"now + 1e300 day"_s, u"now + 4e6 day"_s})
        EXPECT_EQ(errorOf<CalculatorError>([&] { LocalCalculator::evaluate(question, now); }), invalidExpression)
            << question.toStdString();
}
