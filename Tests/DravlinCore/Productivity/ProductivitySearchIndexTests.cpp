#include "Productivity/ProductivitySearchIndex.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;
using namespace ProductivitySearchEngine;

namespace {

Quicklink quicklink(const QString& title, const QStringList& aliases = {}, const QStringList& tags = {})
{
    Quicklink made;
    made.title = title;
    made.aliases = aliases;
    made.tags = tags;
    return made;
}

QStringList titles(const QList<QuicklinkMatch>& matches)
{
    QStringList titles;
    for (const QuicklinkMatch& match : matches)
        titles.append(match.quicklink.title);
    return titles;
}

}

TEST(ProductivitySearchIndexTests, scoresNamesAndFindsTheArgumentBehindThem)
{
    struct Case {
        QStringList names;
        QString query;
        int score; // 0: no match
        std::optional<QString> argument;
    };
    const Case cases[] = {
        {{u"Web Search"_s, u"w"_s}, u"w cats"_s, 1050, u"cats"_s},
        {{u"Web Search"_s, u"w"_s}, u" W  Tabby  Cats "_s, 1050, u"Tabby  Cats"_s},
        {{u"Web Search"_s, u"w"_s}, u"W"_s, 1000, std::nullopt},
        {{u"Web Search"_s, u"w"_s}, u"web  search"_s, 1000, std::nullopt},
        {{u"web search"_s}, u"web   search   Cats"_s, 1050, u"cats"_s},
        {{u"w"_s, u"wiki"_s}, u"wiki maps"_s, 1050, u"maps"_s},
        {{u"w"_s}, u"wiki maps"_s, 0, std::nullopt},
        {{u"ab"_s, u"ab c"_s}, u"ab c"_s, 1050, u"c"_s}, // the first name that fits decides
        {{u"ab"_s, u"ab c"_s}, u"ab c D"_s, 1050, u"D"_s}, // the longest name ends where the argument begins
        {{u"web-search"_s}, u"web search cats"_s, 960, std::nullopt},
        {{u"CAFE\u0301"_s}, u"café Noir"_s, 1050, u"Noir"_s},
        {{u"İş"_s}, u"İŞ Kedi"_s, 1050, u"Kedi"_s},
        {{u"ΓΕΙΑ ΣΑΣ"_s}, u"γεια σας Γιάννης"_s, 1050, u"Γιάννης"_s},
        {{u"ΓΕΙΑ ΣΑΣ"_s}, u"γεια  σας Γιάννης"_s, 1050, u"γιάννης"_s},
        {{u" "_s, u"---"_s}, u"x"_s, 0, std::nullopt},
        {{u"Web Search"_s}, u"search"_s, 840, std::nullopt},
        {{u"Web Search"_s}, u" \n"_s, 100, std::nullopt},
    };
    for (const auto& [names, query, score, argument] : cases) {
        Quicklink record = quicklink(names.first(), names.sliced(1));
        const auto match = quicklinks({record}, query, 10).value(0);
        EXPECT_EQ(match.score, score) << query.toStdString();
        EXPECT_EQ(match.argument, argument) << query.toStdString();

        record.favorite = true;
        EXPECT_EQ(quicklinks({record}, query, 10).value(0).score, score ? score + 140 : 0);
    }
}

TEST(ProductivitySearchIndexTests, listsTheBestFirst)
{
    const QList<Quicklink> records = {quicklink(u"Note 10"_s), quicklink(u"note 2"_s), quicklink(u"NOTE 2"_s),
        quicklink(u"Other"_s, {}, {u"note"_s}), quicklink(u"Nothing"_s)};
    EXPECT_EQ(
        titles(quicklinks(records, u"note"_s, 10)), QStringList({u"note 2"_s, u"NOTE 2"_s, u"Note 10"_s, u"Other"_s}));
    for (const int limit : {0, -3, 1})
        EXPECT_EQ(titles(quicklinks(records, u"note"_s, limit)), QStringList(u"note 2"_s));
    EXPECT_EQ(quicklinks(QList<Quicklink>(300, quicklink(u"Note"_s)), u""_s, 1000).size(), 200);
}

TEST(ProductivitySearchIndexTests, offersSnippetsThatTheApplicationMayGet)
{
    Snippet signature, address;
    signature.name = u"Best wishes"_s;
    signature.aliases = {u"signature"_s};
    signature.keyword = u"sig"_s;
    signature.allowedBundleIdentifiers = {u"com.Example.Mail"_s};
    address.name = u"Signal Street"_s;

    const QList<Snippet> records = {signature, address};
    const QList<SnippetMatch> both = {{signature, 1000, std::nullopt}, {address, 920, std::nullopt}};
    EXPECT_EQ(snippets(records, u"sig"_s, u"COM.EXAMPLE.MAIL"_s, 10), both);
    for (const auto& target : {std::optional<QString>(), std::optional(u"org.example.Editor"_s)})
        EXPECT_EQ(snippets(records, u"sig"_s, target, 10), both.last(1));
    EXPECT_EQ(snippets(records, u"sig Ann"_s, u"com.example.mail"_s, 10).value(0).argument, u"Ann"_s);
}
