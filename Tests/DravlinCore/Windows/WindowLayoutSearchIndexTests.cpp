#include "Windows/WindowLayoutSearchIndex.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

namespace {

SavedWindowLayout saved(const QString& id, const QString& name, bool favorite = false, const QStringList& aliases = {},
    const QStringList& tags = {})
{
    return {id, name, {0, 0, 1, 1}, DisplayRole::current, aliases, tags, favorite, {}, {}};
}

QStringList found(const QList<SavedWindowLayout>& layouts, const QString& query, int limit = 100)
{
    QStringList ids;
    for (const WindowLayoutMatch& match : WindowLayoutSearchIndex({1, layouts, {}}).search(query, limit))
        ids.append(match.layout.id);
    return ids;
}

}

TEST(WindowLayoutSearchIndexTests, ordersMatchesByScoreNameAndIdentifier)
{
    const QList<SavedWindowLayout> layouts = {
        saved(u"lower"_s, u"talk"_s),
        saved(u"upper2"_s, u"Talk"_s),
        saved(u"upper1"_s, u"Talk"_s),
        saved(u"tagged"_s, u"Stage"_s, false, {}, {u"Talk"_s}),
        saved(u"favorite"_s, u"Zoom talks"_s, true),
        saved(u"aliased"_s, u"Room"_s, false, {u"talk_show"_s}),
        saved(u"other"_s, u"Desk"_s, true),
    };
    EXPECT_EQ(found(layouts, u" TALK "_s),
        QStringList({u"upper1"_s, u"upper2"_s, u"lower"_s, u"favorite"_s, u"aliased"_s, u"tagged"_s}));
    EXPECT_EQ(found(layouts, u"-"_s),
        QStringList({u"other"_s, u"favorite"_s, u"aliased"_s, u"tagged"_s, u"upper1"_s, u"upper2"_s, u"lower"_s}))
        << "nothing to look for lists them all";
    EXPECT_EQ(WindowLayoutSearchIndex({1, layouts, {}}).search(u"zoom"_s, 1).first().score, 920 + 120);
}

TEST(WindowLayoutSearchIndexTests, givesFromOneToAHundredMatches)
{
    const QList<SavedWindowLayout> layouts(128, saved(u"id"_s, u"Talk"_s));
    const std::pair<int, qsizetype> cases[] = {{-1, 1}, {0, 1}, {5, 5}, {100, 100}, {500, 100}};
    for (const auto& [limit, count] : cases)
        EXPECT_EQ(found(layouts, u"talk"_s, limit).size(), count) << limit;
}
