#include "Commands/LauncherTextRanker.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(LauncherTextRankerTests, normalizesSeparatorsBlanksAndCase)
{
    const std::pair<QString, QString> cases[] = {
        {u"  File__Search-Location.txt  "_s, u"file search location txt"_s},
        {u"Window: Left_Half (Beta)"_s, u"window left half beta"_s},
        {u"a\\b/[c]\t\u00A0d"_s, u"a b c d"_s},
        {u"---"_s, u""_s},
        {u"CAFE\u0301"_s, u"café"_s},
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
        {u"👩👧"_s, u"👩 x y 👧 z"_s, {}, {}, 560 - 3 * 7},
        {u"👩👧"_s, u"x 👩‍👧 y 👩‍👧"_s, {}, {}, std::nullopt},
    };
    for (const auto& [query, candidate, aliases, keywords, score] : cases) {
        EXPECT_EQ(LauncherTextRanker::score(query, candidate, aliases, keywords), score)
            << query.toStdString() << " in " << candidate.toStdString();
    }
}
