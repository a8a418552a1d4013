#include "Commands/BuiltinCommandProvider.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

namespace {

CommandDescriptor command(const QString& id, const QString& title, const QStringList& aliases = {},
    const QStringList& keywords = {}, const QString& subtitle = {})
{
    return {{id}, title, subtitle, {}, keywords, aliases, {}, {CommandPermission::none}, {}};
}

QStringList ids(const QList<SearchResult>& results)
{
    QStringList found;
    for (const SearchResult& result : results)
        found.append(result.command.id.rawValue + u' ' + QString::number(result.score));
    return found;
}

}

TEST(CommandRegistryTests, ranksMatchesAndOrdersEqualOnesByTitle)
{
    const CommandRegistry registry({
        command(u"subtitle"_s, u"A"_s, {}, {}, u"Take a Note"_s),
        command(u"keyword part"_s, u"A"_s, {}, {u"notebook"_s}),
        command(u"keyword"_s, u"A"_s, {}, {u"NOTE"_s}),
        command(u"title part"_s, u"New  Note"_s),
        command(u"alias start"_s, u"A"_s, {u"notes"_s}),
        command(u"title start b"_s, u"note 10"_s),
        command(u"title start a"_s, u"Note 10"_s),
        command(u"title start c"_s, u"Note 2"_s),
        command(u"alias"_s, u"A"_s, {u"Note"_s}),
        command(u"accent"_s, u"Note\u0301"_s, {u"anote"_s}),
    });
    const SearchQuery query(u" Note "_s, SearchQueryKind::text);
    EXPECT_EQ(ids(registry.search(query, 50)),
        QStringList({u"alias 1000"_s, u"title start c 850"_s, u"title start a 850"_s, u"title start b 850"_s,
            u"alias start 800"_s, u"title part 700"_s, u"keyword 650"_s, u"keyword part 550"_s, u"subtitle 400"_s}));
    EXPECT_EQ(ids(registry.search(query, -1)), QStringList{u"alias 1000"_s});
    EXPECT_EQ(registry.search({u" "_s, SearchQueryKind::command}, 50).size(), 10);
}

TEST(CommandRegistryTests, replacesAndRemovesByIdentifier)
{
    CommandRegistry registry({command(u"a"_s, u"First"_s), command(u"a"_s, u"Second"_s)});
    registry.unregister({u"unknown"_s});
    registry.registerCommand(command(u"a"_s, u"Third"_s));
    EXPECT_EQ(registry.allDescriptors(), QList{command(u"a"_s, u"Third"_s)});
    registry.unregister({u"a"_s});
    EXPECT_EQ(registry.descriptor({u"a"_s}), std::nullopt);
}

TEST(CommandRegistryTests, providesOneFinalBatchUnlessStopped)
{
    const BuiltinCommandProvider provider(
        std::make_shared<CommandRegistry>(QList{command(u"a"_s, u"A"_s), command(u"b"_s, u"B"_s)}));
    QList<SearchBatch> batches;
    std::stop_source stop;
    const auto search = [&] {
        provider.search(
            {u""_s, SearchQueryKind::text}, SearchContext(0), [&](const SearchBatch& batch) { batches.append(batch); },
            stop.get_token());
    };
    search();
    ASSERT_EQ(batches.size(), 1);
    EXPECT_TRUE(batches[0].isFinal);
    ASSERT_EQ(batches[0].results.size(), 1);
    EXPECT_EQ(batches[0].results[0].id, u"builtin.commands:a"_s);

    stop.request_stop();
    search();
    EXPECT_EQ(batches.size(), 1);
}
