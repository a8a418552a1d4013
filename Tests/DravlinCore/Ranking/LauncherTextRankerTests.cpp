#include "Ranking/LauncherTextRanker.h"

#include "Support/Testing.h"
#include "Text/CanonicalText.h"
#include "Text/Characters.h"

#include <random>

using namespace Qt::StringLiterals;

namespace {

// The ladder in plain words, without anything that makes the ranker quick.
std::optional<int> literalScore(
    const QString& query, const QString& title, const QStringList& aliases, const QStringList& keywords)
{
    const auto is = [&](const QString& text) { return CanonicalText::equal(text, query); };
    const auto starts = [&](const QString& text) { return CanonicalText::startsWith(text, query); };
    const auto contains = [&](const QString& text) { return CanonicalText::contains(text, query); };
    const auto any = [](const QStringList& texts, const auto& fits) {
        return std::any_of(texts.begin(), texts.end(), fits);
    };
    const QStringList words = title.split(u' ');
    QString initials;
    for (const QString& word : words)
        initials += Characters::first(word, 1);
    const QStringList queryCharacters = Characters::split(query);
    const QStringList titleCharacters = Characters::split(title);
    qsizetype next = 0;
    for (const QString& character : titleCharacters)
        next += next < queryCharacters.size() && character == queryCharacters[next];

    if (query.isEmpty())
        return 100;
    if (title.isEmpty())
        return std::nullopt;
    if (is(title) || any(aliases, is))
        return 1000;
    if (starts(title))
        return 920;
    if (any(aliases, starts))
        return 880;
    if (any(words, starts))
        return 840;
    if (contains(title))
        return 760;
    if (any(keywords, is))
        return 720;
    if (any(keywords, contains))
        return 650;
    if (starts(initials))
        return 620;
    if (next < queryCharacters.size())
        return std::nullopt;
    return 560 - std::min(3 * std::max(int(titleCharacters.size() - queryCharacters.size()), 0), 200);
}

}

TEST(LauncherTextRankerTests, normalizesSeparatorsBlanksAndCase)
{
    const std::pair<QString, QString> cases[] = {
        {u"  File__Search-Location.txt  "_s, u"file search location txt"_s},
        {u"Window: Left_Half (Beta)"_s, u"window left half beta"_s},
        {u"a\\b/[c]\t\u00A0d"_s, u"a b c d"_s},
        {u"---"_s, u""_s},
        {u"CAFE\u0301"_s, u"café"_s},
        {u"報告（最終）２０２６－０１．ＰＤＦ"_s, u"報告 最終 2026 01 pdf"_s},
    };
    for (const auto& [text, normalized] : cases)
        EXPECT_EQ(LauncherTextRanker::normalizeForRanking(text), normalized);
}

TEST(LauncherTextRankerTests, scoresOnOneLadder)
{
    struct Case {
        QString query, candidate;
        QStringList aliases, keywords;
        std::optional<int> score;
    };
    const Case cases[] = {
        {u""_s, u""_s, {}, {}, 100},
        {u"-"_s, u"Files"_s, {}, {}, 100},
        {u"a"_s, u"..."_s, {u"a"_s}, {u"a"_s}, std::nullopt},
        {u"open-SETTINGS"_s, u"Open Settings"_s, {}, {}, 1000},
        {u"settings"_s, u"Open Settings"_s, {u"settings"_s}, {}, 1000},
        {u"open"_s, u"Open Settings"_s, {u"opener"_s}, {}, 920},
        {u"sett"_s, u"Configure"_s, {u"---"_s, u"settings"_s}, {}, 880},
        {u"settings"_s, u"Open Settings"_s, {}, {u"settings"_s}, 840},
        {u"ings"_s, u"Open Settings"_s, {}, {u"ings"_s}, 760},
        {u"left-half"_s, u"Window: Left Half"_s, {}, {}, 760},
        {u"config"_s, u"Open Settings"_s, {u"my config"_s}, {u"configuration"_s, u"config"_s}, 720},
        {u"config"_s, u"Open Settings"_s, {}, {u"reconfigure"_s}, 650},
        {u"os"_s, u"Open Settings"_s, {}, {}, 620},
        {u"lkscr"_s, u"Lock Screen"_s, {}, {}, 542},
        {u"ab"_s, u"a"_s + u"x"_s.repeated(80) + u"b"_s, {}, {}, 360},
        {u"zz"_s, u"Lock Screen"_s, {}, {}, std::nullopt},
        {u"cafe"_s, u"Cafe\u0301"_s, {u"cafe\u0301s"_s}, {u"a cafe\u0301"_s}, std::nullopt},
        {u"café"_s, u"Cafe\u0301 noir"_s, {}, {}, 920},
        {u"ér"_s, u"E\u0301cole Royale"_s, {}, {}, 620},
        {u"γιαννης"_s, u"ΓΙΑΝΝΗΣ"_s, {}, {}, 1000},
        {u"отчет"_s, u"ОТЧЁТ"_s, {}, {}, 1000},
        {u"کتاب علی"_s, u"كتاب علي"_s, {}, {}, 1000},
        {u"القاهره"_s, u"القاهرة"_s, {}, {}, 1000},
        {u"отчёт"_s, u"Отчет"_s, {}, {}, 1000},
        {u"чай"_s, u"Чаи"_s, {}, {}, std::nullopt},
        {u"capture d'e"_s, u"Capture d’écran"_s, {}, {}, std::nullopt},
        {u"capture d'é"_s, u"Capture d’e\u0301cran"_s, {}, {}, 920},
        {u"istanbul"_s, u"İstanbul"_s, {}, {}, 1000},
        {u"ısparta"_s, u"Isparta"_s, {}, {}, 1000},
        {u"가"_s, u"\u1100x \u1161y"_s, {}, {}, 620}, // the initials make one character
        {u"👩👧"_s, u"👩 x y 👧 z"_s, {}, {}, 560 - 3 * 7},
        {u"👩👧"_s, u"x 👩‍👧 y 👩‍👧"_s, {}, {}, std::nullopt},
    };
    for (const auto& [query, candidate, aliases, keywords, score] : cases) {
        EXPECT_EQ(LauncherTextRanker::score(query, candidate, aliases, keywords), score)
            << query.toStdString() << " in " << candidate.toStdString();
    }
}

// Each is found from the first key to the last.
TEST(LauncherTextRankerTests, findsNamesWhileTheyAreTyped)
{
    const QString names[] = {u"सेटिंग्स"_s, u"ตั้งค่า"_s, u"ตัวเลือกที่นี่"_s, u"সেটিংস"_s, u"அமைப்புகள்"_s, u"ဆက်တင်များ"_s,
        u"ការកំណត់"_s, u"הַגְדָּרוֹת"_s, u"مُحَرِّر"_s, u"می‌خواهم"_s, u"Настройки"_s, u"Capture d’écran"_s};
    for (const QString& name : names) {
        for (qsizetype typed = 1; typed <= name.size(); ++typed)
            EXPECT_GE(LauncherTextRanker::score(name.first(typed), u"x "_s + name), 760)
                << name.first(typed).toStdString() << " of " << name.toStdString();
    }
}

TEST(LauncherTextRankerTests, findsActionsByAbbreviationsAndNotByScatteredLetters)
{
    struct Case {
        QString typed, title;
        bool isFound;
    };
    const Case cases[] = {
        {u""_s, u"Lock Screen"_s, true},
        {u"screen"_s, u"Lock Screen"_s, true},
        {u"lkscr"_s, u"Lock Screen"_s, true},
        {u"lk scr"_s, u"Lock Screen"_s, true},
        {u"winlfthrd"_s, u"Window: Left Third"_s, true},
        {u"lock creen"_s, u"Lock Screen"_s, true}, // a letter is missing
        {u"aba"_s, u"Ab cad"_s, false}, // no word counts twice
        {u"wifi"_s, u"Window: Left Third"_s, false},
        {u"help"_s, u"Hide Result Type Badges"_s, false},
        {u"scrlk"_s, u"Lock Screen"_s, false},
    };
    for (const auto& [typed, title, isFound] : cases)
        EXPECT_EQ(
            LauncherTextRanker::Candidate(title).score(typed, LauncherTextRanker::Letters::abbreviating).has_value(),
            isFound)
            << typed.toStdString() << " in " << title.toStdString();
}

TEST(LauncherTextRankerTests, agreesWithTheLadderInPlainWords)
{
    // Few characters, so that texts often match; accents, joined emoji, flags and Korean in parts, so that they nearly
    // do.
    const QStringList plain = {u"a"_s, u"b"_s, u"é"_s, u" "_s};
    const QStringList mixed = {u"a"_s, u"a\u0331"_s, u"e"_s, u"é"_s, u" "_s, u"設"_s, u"👩"_s, u"👩\u200D👧"_s, u"👧"_s,
        u"🇩"_s, u"🇪"_s, u"\u1100"_s, u"\u1161"_s, u"\u11A8"_s};
    std::mt19937 random(7);
    const auto below = [&](qsizetype limit) { return qsizetype(random() % std::size_t(limit)); };
    std::map<int, int> seen;
    for (int round = 0; round < 60'000; ++round) {
        const QStringList& characters = round % 2 == 0 ? plain : mixed;
        const auto text = [&](qsizetype longest) {
            QString made;
            for (qsizetype length = below(longest + 1); length > 0; --length)
                made += characters[below(characters.size())];
            return LauncherTextRanker::normalizeForRanking(made);
        };
        const QString query = text(4);
        const QString title = text(9);
        const QStringList aliases = {text(4), text(4)};
        const QStringList keywords = {text(5)};
        const auto expected = literalScore(query, title, aliases, keywords);
        ++seen[expected.value_or(0)];
        ASSERT_EQ(LauncherTextRanker::scoreNormalized(query, title, aliases, keywords), expected)
            << query.toStdString() << " in " << title.toStdString() << " | " << aliases.join(u'|').toStdString()
            << " | " << keywords.join(u'|').toStdString();
    }
    for (const int score : {0, 100, 620, 650, 720, 760, 840, 880, 920, 1000})
        EXPECT_GT(seen[score], 50) << "the texts are too far apart to test " << score;
}

TEST(LauncherTextRankerTests, copesWithLongTexts)
{
    const QString rowOfOneCharacter = u"👨\u200D"_s.repeated(40'000);
    EXPECT_EQ(LauncherTextRanker::score(u"👨"_s, rowOfOneCharacter), std::nullopt);
    EXPECT_EQ(LauncherTextRanker::score(u"👨x"_s, u"🇩"_s.repeated(40'001) + u"👨 – x"_s), 360);
}
