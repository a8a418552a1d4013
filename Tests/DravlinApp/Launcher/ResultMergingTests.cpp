#include "Launcher/ResultMerging.h"

#include "Launcher/ResultSelection.h"
#include "Support/Testing.h"

using namespace Qt::StringLiterals;

namespace {

UnifiedLauncherResult command(const QString& id, int score)
{
    CommandDescriptor command;
    command.id = {id};
    return {CommandRequest{command}, score};
}

UnifiedLauncherResult copied(const QString& id, int score)
{
    StoredClipboardItem item{};
    item.id = id;
    return {item, score};
}

QStringList ids(const QList<UnifiedLauncherResult>& results)
{
    QStringList ids;
    for (const UnifiedLauncherResult& result : results)
        ids.append(result.id());
    return ids;
}

}

TEST(ResultMergingTests, listsTheBestFirst)
{
    // Records have random identifiers, so where nothing else decides, the order of their source stays.
    const SourceAnswers answers = {
        {0, {{copied(u"9"_s, 220), copied(u"5"_s, 220), copied(u"7"_s, 220)}}},
        {1, {{{CalculationResult{u"2+2"_s, u"4"_s, {}}, 1460}}}},
        {2, {{command(u"item10"_s, 220), command(u"Item2"_s, 220), command(u"a"_s, 100), command(u"a"_s, 90)}}},
    };
    const QStringList all = {u"calculation:2+2:4"_s, u"clipboard:9"_s, u"clipboard:5"_s, u"clipboard:7"_s,
        u"command:Item2"_s, u"command:item10"_s, u"command:a"_s};
    EXPECT_EQ(ids(mergeResults(answers, 500).results), all);
    EXPECT_EQ(ids(mergeResults(answers, 2).results), all.first(2));
    EXPECT_EQ(ids(mergeResults(answers, 0).results), all.first(1));
    EXPECT_EQ(mergeResults({}, 10).results.size(), 0);
}

TEST(ResultMergingTests, selectionFollowsTheTopUntilTheUserMovesIt)
{
    const QList<UnifiedLauncherResult> first = {command(u"a"_s, 3), command(u"b"_s, 2), command(u"c"_s, 1)};
    const QList<UnifiedLauncherResult> other = {command(u"x"_s, 4), command(u"a"_s, 3), command(u"b"_s, 2)};
    ResultSelection selection;
    EXPECT_EQ(selection.result({}), nullptr);
    EXPECT_EQ(selection.result(first), &first[0]) << "nothing selected";

    selection.keepValid(first);
    selection.keepValid(other);
    EXPECT_EQ(selection.resultID, u"command:x"_s);

    selection.keepValid(first);
    selection.move(first, 1);
    EXPECT_EQ(selection.resultID, u"command:b"_s);
    selection.keepValid(other);
    EXPECT_EQ(selection.result(other), &other[2]) << "it moved with its row";
    selection.move(other, 1);
    EXPECT_EQ(selection.result(other), &other[2]) << "there is no row below";
    selection.move(other, -5);
    EXPECT_EQ(selection.result(other), &other[0]);

    selection.keepValid(first);
    EXPECT_EQ(selection.result(first), &first[0]) << "its row is gone";
    selection.keepValid(other);
    EXPECT_EQ(selection.result(other), &other[0]) << "so it follows the top again";

    selection.move({}, 1);
    EXPECT_EQ(selection.resultID, std::nullopt);
}
