#include "Ranking/LongTextRanker.h"

#include "Ranking/LauncherTextRanker.h"
#include "Support/Testing.h"

using namespace Qt::StringLiterals;

// The ranker of all other texts knows the scores, and takes fifty times as long.
TEST(LongTextRankerTests, scoresAsIfTheTextWereNormalized)
{
    const QString filler = u" lorem ipsum"_s.repeated(2'000);
    const QString blanks(20'000, u' ');
    const std::pair<QString, QString> cases[] = {
        {u"needle in"_s, u"needle in"_s},
        {blanks + u"Needle\n"_s + blanks, u"needle"_s},
        {u"Needle"_s + blanks + u"in"_s, u"needle"_s},
        {u"(Needle) "_s + filler, u"needle"_s},
        {filler + u" pine_Needle"_s, u"needle"_s},
        {filler + u" pineneedle"_s, u"needle"_s},
        {filler + u" pineneedle. \n [In]"_s, u"needle in"_s},
        {filler + u" C++ *ÜBER*"_s, u"c++ *über*"_s},
        {u"in needle"_s + filler, u"inl"_s},
        {u"needle"_s + filler + u" in"_s, u"needle in"_s},
        {u"in"_s + filler + u" needle"_s, u"needle in"_s},
        {u"𝒳"_s + filler + u"𝒴"_s, u"𝒳𝒴"_s},
        {filler + u" Годовой ОТЧЁТ"_s, u"отчет"_s},
        {filler + u" dans l’article"_s, u"l'article"_s},
        {filler + u" ２０２６年（Ｍａｙ）"_s, u"2026年 may"_s},
        {filler + u" ۱۴۰۵ १०८"_s, u"1405 108"_s},
        {filler + u" kapı"_s, u"kapi"_s},
        {filler, u"needle"_s},
        {filler, u"lorem ipsum "_s.repeated(1'000).trimmed()},
        {filler, u""_s},
    };
    for (const auto& [text, query] : cases) {
        const auto score = LauncherTextRanker::score(query, text);
        constexpr int merelyScattered = 360;
        EXPECT_EQ(LongTextRanker(query).score(text), score == merelyScattered ? std::nullopt : score)
            << text.trimmed().first(12).toStdString() << "… for "
            << query.first(std::min<qsizetype>(query.size(), 12)).toStdString();
    }
}
