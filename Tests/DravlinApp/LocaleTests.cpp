#include "Calculator/DeveloperUtilityEngine.h"
#include "Calculator/LocalCalculator.h"
#include "Productivity/ProductivitySearchIndex.h"
#include "Productivity/SnippetTemplateEngine.h"
#include "Support/Programs.h"
#include "Support/Testing.h"
#include "Windows/WindowGeometry.h"

#include <QApplication>
#include <QTemporaryDir>

#include <clocale>

using namespace Qt::StringLiterals;

// An application takes its locale from the environment as it starts, and from then on the C library reads and writes
// numbers in that language. So each locale gets a process of its own, which runs the test below.
TEST(LocaleTests, answersAreTheSameInEveryLocale)
{
    const QTemporaryDir compiled;
    const std::pair<QString, QString> decimalPoints[] = {{u"de_DE"_s, u","_s}, {u"en_US"_s, u"."_s}, {u"C"_s, u"."_s}};
    for (const auto& [language, decimalPoint] : decimalPoints) {
        QString locale = language;
        if (language != u'C') { // few machines have both installed
            locale += ".UTF-8"_L1;
            outputOf(u"localedef"_s, {u"-i"_s, language, u"-f"_s, u"UTF-8"_s, compiled.filePath(locale)});
        }
        const QByteArray output = outputOf(u"env"_s,
            {u"LOCPATH="_s + compiled.path(), u"LC_ALL="_s + locale, u"LANG="_s + locale,
                u"DECIMAL_POINT="_s + decimalPoint, QApplication::applicationFilePath(),
                u"--gtest_also_run_disabled_tests"_s, u"--gtest_filter=LocaleTests.DISABLED_answers"_s,
                u"--gtest_color=no"_s});
        EXPECT_TRUE(output.contains("[  PASSED  ] 1 test.")) << locale.toStdString() << '\n' << output.toStdString();
    }
}

TEST(LocaleTests, DISABLED_answers)
{
    ASSERT_EQ(QByteArray(std::localeconv()->decimal_point), qgetenv("DECIMAL_POINT")) << "the locale isn't in force";
    const Date now = *ISO8601::date(u"2026-01-01T18:30:05Z");

    const std::pair<QString, QString> calculations[] = {
        {u"1234.5 + 0.25"_s, u"1234.75"_s},
        {u"1000 * 1000"_s, u"1000000"_s},
        {u"1.5 km to mi"_s, u"0.9320567884 mi"_s},
        {u"now + 1.5 h"_s, u"2026-01-01T20:00:05Z"_s},
        {u"date in Europe/Berlin"_s, u"2026-01-01 Thursday CET"_s},
    };
    for (const auto& [question, value] : calculations)
        EXPECT_EQ(LocalCalculator::evaluate(question, now).value, value);
    EXPECT_THROW(LocalCalculator::evaluate(u"1,5 km to mi"_s, now), Error<CalculatorError>);
    EXPECT_EQ(DeveloperUtilityEngine::run(u"timestamp 8.64e4"_s, now).output, u"1970-01-02T00:00:00Z"_s);
    EXPECT_EQ(SnippetTemplateEngine::expand(u"{{date}} {{time}} {{datetime}}"_s, {{}, {}, {}, now, QTimeZone(3600)}),
        u"2026-01-01 19:30 2026-01-01T19:30:05+01:00"_s);

    // Checksums stand on these bytes.
    const WindowRect frame = {0.1, -1234.5, 1.0 / 3, 1000};
    const QByteArray stored = R"({"height":1000,"width":0.3333333333333333,"x":0.1,"y":-1234.5})";
    EXPECT_EQ(Json::encode(frame), stored);
    EXPECT_EQ(Json::decode<WindowRect>(stored), frame);

    QList<Quicklink> quicklinks(3);
    quicklinks[0].title = u"Zebra"_s;
    quicklinks[1].title = u"Äpfel 10"_s;
    quicklinks[2].title = u"äpfel 2"_s;
    QStringList titles;
    for (const QuicklinkMatch& match : ProductivitySearchEngine::quicklinks(quicklinks, QString(), 3))
        titles.append(match.quicklink.title);
    EXPECT_EQ(titles, QStringList({u"äpfel 2"_s, u"Äpfel 10"_s, u"Zebra"_s}));
}
