#include "Commands/LauncherQueryRouter.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(LauncherQueryRouterTests, routesByPrefixAndKeepsTheTypedText)
{
    using enum LauncherQueryScope;
    struct Case {
        QString typed, search, normalized;
        LauncherQueryScope scope;
        QString directCommand = {};
    };
    const Case cases[] = {
        {u"   "_s, u""_s, u""_s, all},
        {u"Hello   World"_s, u"Hello   World"_s, u"hello world"_s, all},
        {u"clip"_s, u"clip"_s, u"clip"_s, all},
        {u"x clip:"_s, u"x clip:"_s, u"x clip:"_s, all},
        {u"  CLIP:  Straße 1 "_s, u"Straße 1"_s, u"straße 1"_s, clipboard},
        {u"> open settings"_s, u"open settings"_s, u"open settings"_s, commands},
        {u">=2"_s, u"=2"_s, u"=2"_s, commands},
        {u"  = 2+2 "_s, u"2+2"_s, u"2+2"_s, calculator},
        {u"＝pi"_s, u"pi"_s, u"pi"_s, calculator},
        {u">\u0338 1"_s, u">\u0338 1"_s, u"\u226F 1"_s, all}, // the sign for "not greater"
        {u"calc:2*3"_s, u"2*3"_s, u"2*3"_s, calculator},
        {u"Cal: Tomorrow"_s, u"Tomorrow"_s, u"tomorrow"_s, calendar, u"calendar.open"_s},
        {u"people:"_s, u""_s, u""_s, contacts, u"contacts.open"_s},
        {u"ai: hello"_s, u"hello"_s, u"hello"_s, ai},
        {u"ask: hello"_s, u"hello"_s, u"hello"_s, ai, u"ai.ask"_s},
        {u"translate:İyi"_s, u"İyi"_s, u"iyi"_s, ai, u"ai.translate"_s},
        {u"dictation:"_s, u""_s, u""_s, ai, u"ai.dictate"_s},
        {u"screen-context: what is this"_s, u"what is this"_s, u"what is this"_s, ai, u"ai.screen-context"_s},
    };
    for (const Case& expected : cases) {
        const LauncherQueryRoute route = LauncherQueryRouter::route(expected.typed);
        EXPECT_EQ(route.rawValue, expected.typed);
        EXPECT_EQ(route.searchText, expected.search);
        EXPECT_EQ(route.normalizedSearchText, expected.normalized);
        EXPECT_EQ(route.scope, expected.scope) << expected.typed.toStdString();
        EXPECT_EQ(route.directCommandID.value_or(CommandID{}).rawValue, expected.directCommand);
    }
}

TEST(LauncherQueryRouterTests, onlyARouteForAllIncludesOtherFamilies)
{
    const auto all = LauncherQueryRouter::route(u"report"_s);
    const auto files = LauncherQueryRouter::route(u"file: report"_s);
    for (const LauncherQueryScope scope : allCases<LauncherQueryScope>()) {
        EXPECT_TRUE(all.includes(scope));
        EXPECT_EQ(files.includes(scope), scope == LauncherQueryScope::files);
    }
}
