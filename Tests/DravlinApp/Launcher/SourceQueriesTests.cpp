#include "Launcher/SourceQueries.h"

#include "Commands/BuiltinCommands.h"
#include "DravlinApp/Launcher/LauncherTesting.h"
#include "FileSearch/FileSearchProvider.h"
#include "Search/ApplicationCatalog.h"

using namespace Qt::StringLiterals;

class SourceQueriesTests : public LauncherTesting {
protected:
    std::map<ResultSource, SourceQuery> queries(const QString& typed) const
    {
        return sourceQueries({LauncherQueryRouter::route(typed), 60}, sources);
    }
    QStringList answers(const QString& typed, ResultSource source) const
    {
        QStringList ids;
        for (const UnifiedLauncherResult& result : queries(typed).at(source)({}).results)
            ids.append(result.id() + u' ' + QString::number(result.score));
        return ids;
    }

    SearchedSources sources = {storage, std::make_shared<ApplicationCatalog>(), std::make_shared<FileSearchProvider>(),
        BuiltinCommands::prototype()};
};

TEST_F(SourceQueriesTests, askWhoeverBelongsToTheScope)
{
    using enum ResultSource;
    struct Case {
        QString typed;
        std::set<ResultSource> asked;
    };
    const QList<Case> cases = {
        {u""_s, {clipboard}},
        {u" "_s, {clipboard}},
        {u"term"_s, {clipboard, applications, files, commands}},
        {u"2+2"_s, {clipboard, applications, files, calculator, commands}},
        {u"clip: "_s, {clipboard}},
        {u"app: "_s, {applications}},
        {u"file: "_s, {files}},
        {u"file: a"_s, {files}},
        {u"calc: "_s, {}},
        {u"calc: a"_s, {calculator}},
        {u"dev: "_s, {}},
        {u"dev: uuid"_s, {utilities}},
        {u"cmd: "_s, {commands}},
        {u"sys: "_s, {commands}},
        {u"contacts: ann"_s, {commands}},
        {u"link: "_s, {}},
    };
    for (const auto& [typed, asked] : cases) {
        std::set<ResultSource> found;
        for (const auto& [source, query] : queries(typed))
            found.insert(source);
        EXPECT_EQ(found, asked) << typed.toStdString();
    }

    sources.clipboard = nullptr;
    EXPECT_TRUE(queries({}).empty());
}

TEST_F(SourceQueriesTests, scoreWhatIsNoMatterOfTaste)
{
    EXPECT_EQ(answers(u"2+2"_s, ResultSource::calculator), QStringList{u"calculation:2+2:4 1460"_s});
    EXPECT_EQ(answers(u"1/0"_s, ResultSource::calculator), QStringList());
    EXPECT_EQ(queries(u"dev: timestamp 0"_s).at(ResultSource::utilities)({}).results.value(0).score, 1420);
    EXPECT_EQ(answers(u"dev: nonsense"_s, ResultSource::utilities), QStringList());

    EXPECT_EQ(answers(u"contacts: ann"_s, ResultSource::commands), QStringList{u"command:contacts.open 1080"_s});
    for (const QString& id : answers(u"sys: "_s, ResultSource::commands))
        EXPECT_TRUE(id.startsWith("command:system."_L1) && id.endsWith(" 180"_L1)) << id.toStdString();
    EXPECT_EQ(answers(u"sys: "_s, ResultSource::commands).size(), 10);
}
