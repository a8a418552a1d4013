#include "System/NumberFormat.h"

#include "Support/Programs.h"
#include "Support/Testing.h"

#include <QScopeGuard>
#include <QTemporaryDir>

#include <clocale>

using namespace Qt::StringLiterals;

TEST(NumberFormatTests, hasACommaWhereAllProgramsReadOne)
{
    const QTemporaryDir compiled;
    for (const QString& locale : {u"de_DE"_s, u"es_EC"_s, u"fr_CH"_s}) // few machines have them
        outputOf(u"localedef"_s, {u"-i"_s, locale, u"-f"_s, u"UTF-8"_s, compiled.filePath(locale)});
    qputenv("LOCPATH", compiled.path().toUtf8());
    const auto reset = qScopeGuard([before = std::string(std::setlocale(LC_ALL, nullptr))] {
        qunsetenv("LOCPATH");
        std::setlocale(LC_ALL, before.c_str());
    });

    const struct {
        const char *language, *formats;
        DecimalSign sign;
    } cases[] = {
        {"de_DE", "de_DE", DecimalSign::comma},
        {"C.UTF-8", "de_DE", DecimalSign::point},
        {"de_DE", "C.UTF-8", DecimalSign::point},
        {"es_EC", "es_EC", DecimalSign::point},
        {"fr_CH", "fr_CH", DecimalSign::point},
    };
    for (const auto& [language, formats, sign] : cases) {
        ASSERT_TRUE(std::setlocale(LC_CTYPE, language) && std::setlocale(LC_NUMERIC, formats));
        EXPECT_EQ(usualDecimalSign(), sign) << language << " with the formats of " << formats;
    }
}
