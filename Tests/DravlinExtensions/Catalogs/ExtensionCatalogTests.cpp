#include "DravlinExtensions/Catalogs/ExtensionTesting.h"

#include <sys/stat.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

using ExtensionCatalogTests = ExtensionTesting;

const QString manifest = u"manifest.json"_s;

template <typename Commands>
QString idsOf(const Commands& commands)
{
    QStringList ids;
    for (const auto& command : commands)
        ids.append(command.descriptor.id.rawValue.sliced("extension."_L1.size()));
    return ids.join(u' ');
}

}

TEST_F(ExtensionCatalogTests, looksAtTheDiskOnlyWhenItMust)
{
    EXPECT_TRUE(QDir(paths.extensionsPath).exists());
    EXPECT_EQ(idsOf(catalog->snapshot().commands), u""_s);

    install(u"tool10"_s, {command(u"b"_s), command(u"a"_s)});
    install(u"Tool2"_s, {command(u"c"_s)});
    EXPECT_EQ(idsOf(catalog->snapshot().commands), u""_s);
    EXPECT_EQ(idsOf(catalog->reload().commands), u"Tool2.c tool10.b tool10.a"_s);
}

TEST_F(ExtensionCatalogTests, faultCostsItsExtensionAlone)
{
    const auto installed = [&](const QString& id) { return install(id, {command(u"c"_s)}); };
    const auto linkFromOutside = [&](const QString& path, const QString& name) {
        ASSERT_TRUE(QDir().rename(path, folder.filePath(name)) && QFile::link(folder.filePath(name), path));
    };
    const auto pad = [](const QString& path, qsizetype size) {
        Files::write(path, Files::read(path, size).leftJustified(size));
    };
    pad(installed(u"sound"_s).filePath(manifest), 262'144);
    installed(u"empty"_s).remove(manifest);
    QDir().rename(installed(u"hidden"_s).path(), paths.extensionsPath + "/.hidden"_L1);
    Files::write(paths.extensionsPath + "/notes.txt"_L1, "no extension");

    pad(installed(u"large"_s).filePath(manifest), 262'145);
    Files::write(installed(u"broken"_s).filePath(manifest), "{\n  \"id\": 1,\n}");
    install(u"invalid"_s, {});
    linkFromOutside(installed(u"linkedFolder"_s).path(), u"folder"_s);
    linkFromOutside(installed(u"linkedManifest"_s).filePath(manifest), manifest);
    const QString pipe = installed(u"pipe"_s).filePath(manifest);
    ASSERT_TRUE(QFile::remove(pipe) && ::mkfifo(qPrintable(pipe), 0600) == 0);

    const ExtensionCatalogSnapshot snapshot = catalog->snapshot();
    EXPECT_EQ(idsOf(snapshot.commands), u"sound.c"_s);
    ASSERT_EQ(snapshot.leftOut.size(), 6);
    EXPECT_EQ(snapshot.leftOut.first(), u"broken: no JSON from line 3 on"_s);
    EXPECT_EQ(snapshot.leftOut[1], u"invalid: invalidCommandCount"_s);
}

TEST_F(ExtensionCatalogTests, faultOfAProgramCostsItsCommandAlone)
{
    QList<ScriptCommandManifest> commands = {command(u"b.c"_s)};
    for (const QString& program : {u"link"_s, u"out/run"_s, u"folder"_s, u"missing"_s, manifest, u"in/run"_s}) {
        commands.append(command(u"c%1"_s.arg(commands.size())));
        commands.last().executable = program;
    }
    const QDir extension = install(u"a"_s, commands);
    const QDir neighbour = install(u"a.b"_s, {command(u"c"_s), command(u"d"_s)}); // the first is "a.b.c" too
    extension.mkdir(u"folder"_s);
    QFile::link(u"run"_s, extension.filePath(u"link"_s));
    QFile::link(neighbour.path(), extension.filePath(u"out"_s));
    QFile::link(u"."_s, extension.filePath(u"in"_s));

    const ExtensionCatalogSnapshot snapshot = catalog->snapshot();
    EXPECT_EQ(idsOf(snapshot.commands), u"a.b.c a.c6 a.b.d"_s);
    EXPECT_EQ(snapshot.commands.first().extensionID, u"a"_s);
    EXPECT_EQ(snapshot.leftOut.join(u'\n'),
        u"a: link is no executable file\na: out/run is no executable file\na: folder is no executable file\n"
        "a: missing is no executable file\na: manifest.json is no executable file\n"
        "a.b: another extension has the command a.b.c"_s);
}

TEST_F(ExtensionCatalogTests, takesSixtyFourFoldersAndFiveHundredAndTwelveCommands)
{
    QList<ScriptCommandManifest> commands;
    while (commands.size() < 60)
        commands.append(command(u"c%1"_s.arg(commands.size() + 1)));
    QDir().mkpath(paths.extensionsPath + "/an empty one"_L1);
    for (int number = 1; number <= 64; ++number) // the last two are invalid, and the very last has no place
        install(u"e%1"_s.arg(number), number < 63 ? commands : QList<ScriptCommandManifest>());

    const ExtensionCatalogSnapshot snapshot = catalog->snapshot();
    EXPECT_EQ(idsOf(snapshot.commands.mid(511)), u"e9.c32"_s);
    EXPECT_EQ(snapshot.leftOut.size(), 1);
}

TEST_F(ExtensionCatalogTests, quarantineEndsByItself)
{
    const Date start = currentDate();
    const CommandID id{u"extension.bad.c"_s};
    install(u"bad"_s, {command(u"c"_s)});
    install(u"good"_s, {command(u"c"_s)});
    catalog->snapshot(start);
    for (int failure = 0; failure < 3; ++failure)
        catalog->recordFailure(u"bad"_s, {}, start);

    EXPECT_EQ(idsOf(catalog->snapshot(start + 899s).commands), u"good.c"_s);
    EXPECT_EQ(catalog->snapshot(start + 899s).quarantinedExtensionIDs, QSet{u"bad"_s});
    EXPECT_EQ(idsOf(catalog->snapshot(start + 900s).commands), u"bad.c good.c"_s);

    catalog->reload(start);
    EXPECT_FALSE(catalog->command(id, start + 899s));
    EXPECT_TRUE(catalog->command(id, start + 900s));
}

TEST_F(ExtensionCatalogTests, findsCommandsByTheirTextsOrByALabelBeforeAnArgument)
{
    ScriptCommandManifest run = command(u"run"_s), ten = command(u"ten"_s), two = command(u"two"_s);
    run.title = u"Start Things"_s;
    run.aliases = {u"Start"_s, u"Run Tests"_s, u"İÉ"_s, u"ΓΕΙΑ ΣΑΣ"_s, u""_s};
    run.acceptsQuery = true;
    ten.title = u"Item 10"_s;
    two.title = u"item 2"_s;
    install(u"e"_s, {run, ten, two});
    const ExtensionCatalogSnapshot snapshot = catalog->snapshot();

    const std::tuple<QString, QString, int, std::optional<QString>> cases[] = {
        {u"  "_s, u"e.two e.ten e.run"_s, 100, {}},
        {u"item"_s, u"e.two e.ten"_s, 920, {}},
        {u"run tests "_s, u"e.run"_s, 1000, {}},
        {u" RUN   Ada; $(x)  y "_s, u"e.run"_s, 1050, u"Ada; $(x)  y"_s},
        {u"run tests now"_s, u"e.run"_s, 1050, u"now"_s},
        {u"run tests ../"_s, u"e.run"_s, 1050, u"../"_s},
        {u"run te"_s, u"e.run"_s, 880, {}},
        {u"start things Now"_s, u"e.run"_s, 1050, u"Now"_s},
        {u"İe\u0301 Ada"_s, u"e.run"_s, 1050, u"Ada"_s}, // longer in lower case, and longer as typed
        {u"γεια σας Γιάννης"_s, u"e.run"_s, 1050, u"Γιάννης"_s},
        {u"start ng"_s, u"e.run"_s, 1050, u"ng"_s}, // whose letters are in "Start Things"
        {u"runner Ada"_s, u""_s, 0, {}},
        {u"two Ada"_s, u""_s, 0, {}},
    };
    for (const auto& [query, ids, score, argument] : cases) {
        SCOPED_TRACE(query.toStdString());
        const auto matches = snapshot.search(query, 10);
        EXPECT_EQ(idsOf(matches), ids);
        EXPECT_EQ(matches.value(0).score, score);
        EXPECT_EQ(matches.value(0).invocationArgument, argument);
    }
    EXPECT_EQ(idsOf(snapshot.search({}, 0)), u"e.two"_s);
}
