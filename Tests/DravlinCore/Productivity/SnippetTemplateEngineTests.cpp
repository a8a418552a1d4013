#include "Productivity/SnippetTemplateEngine.h"

#include "Support/Testing.h"

#include <QDateTime>
#include <QUuid>

using namespace Qt::StringLiterals;
using enum SnippetExpansionError;

namespace {

SnippetExpansionContext contextIn(const QByteArray& timeZone)
{
    return {std::nullopt, std::nullopt, std::nullopt, *ISO8601::date(u"2024-01-01T00:00:00Z"), QTimeZone(timeZone)};
}

}

TEST(SnippetTemplateEngineTests, fillsInWhatIsThere)
{
    auto context = contextIn("UTC");
    context.clipboardText = u""_s;
    context.selectionText = u"{{clipboard}} {{date}}"_s;
    context.argument = u"Team"_s;
    const std::pair<QString, QString> cases[] = {
        {u"Hi {{clipboard}}!"_s, u"Hi !"_s},
        {u"Hello {{argument}}, {{arg}}, {{arg}}"_s, u"Hello Team, Team, Team"_s},
        {u"{{selection}}"_s, u"{{clipboard}} 2024-01-01"_s},
        {u"{{ date }} {{Date}} {{query}} {{}}"_s, u"{{ date }} {{Date}} {{query}} {{}}"_s},
    };
    for (const auto& [content, expanded] : cases)
        EXPECT_EQ(SnippetTemplateEngine::expand(content, context), expanded);
}

TEST(SnippetTemplateEngineTests, namesTheFirstThingThatIsMissing)
{
    auto context = contextIn("UTC");
    context.argument = u""_s;
    const std::pair<QString, std::optional<SnippetExpansionError>> cases[] = {
        {u"{{arg}} {{selection}} {{clipboard}}"_s, clipboardUnavailable},
        {u"{{arg}} {{selection}}"_s, selectionUnavailable},
        {u"{{arg}}"_s, argumentRequired},
        {u"{{argument}}"_s, argumentRequired},
        {u"plain"_s, std::nullopt},
    };
    for (const auto& [content, error] : cases) {
        EXPECT_EQ(
            errorOf<SnippetExpansionError>([&, &text = content] { SnippetTemplateEngine::expand(text, context); }),
            error)
            << content.toStdString();
    }
}

TEST(SnippetTemplateEngineTests, writesTheTimeOfItsZone)
{
    const std::pair<QByteArray, QString> cases[] = {
        {"Europe/London", u"2024-01-01 00:00 2024-01-01T00:00:00Z"_s},
        {"Europe/Kyiv", u"2024-01-01 02:00 2024-01-01T02:00:00+02:00"_s},
        {"America/New_York", u"2023-12-31 19:00 2023-12-31T19:00:00-05:00"_s},
        {"Asia/Kolkata", u"2024-01-01 05:30 2024-01-01T05:30:00+05:30"_s},
    };
    for (const auto& [zone, expanded] : cases)
        EXPECT_EQ(SnippetTemplateEngine::expand(u"{{date}} {{time}} {{datetime}}"_s, contextIn(zone)), expanded);

    qputenv("TZ", "Asia/Tokyo");
    EXPECT_EQ(SnippetTemplateEngine::expand(u"{{date}} {{time}}"_s, contextIn("no zone")), u"2024-01-01 09:00"_s);
    qunsetenv("TZ");
}

TEST(SnippetTemplateEngineTests, drawsOneIdentifierForEachExpansion)
{
    const auto identifiers = [] {
        return SnippetTemplateEngine::expand(u"{{uuid}}/{{uuid}}"_s, contextIn("UTC")).split(u'/');
    };
    const QStringList first = identifiers();
    EXPECT_EQ(first[0], first[1]);
    EXPECT_EQ(first[0], first[0].toLower());
    EXPECT_EQ(QUuid(first[0]).version(), QUuid::Random);
    EXPECT_EQ(first[0].size(), 36);
    EXPECT_NE(first, identifiers());
}
