#include "Queries/LauncherSources.h"

#include "Actions/BuiltinCommands.h"
#include "Documents/ProductivityStore.h"
#include "Documents/WorkspaceStore.h"
#include "DravlinApp/Launcher/LauncherTesting.h"
#include "DravlinApp/Viewer.h"
#include "FileSearch/FileSearchProvider.h"
#include "FileSearch/FileUsageStore.h"
#include "Launcher/LauncherSearch.h"
#include "Launcher/ResultMerging.h"
#include "Launcher/SourceAnswer.h"
#include "Search/ApplicationUsageStore.h"

using namespace Qt::StringLiterals;

class LauncherSourcesTests : public LauncherTesting {
protected:
    SourceQuery query(const QString& typed, LauncherSource source) const
    {
        LauncherSearch search{LauncherQueryRouter::route(typed), 60};
        search.decimalSign = decimalSign;
        return source(search, searched);
    }
    QStringList answers(const QString& typed, LauncherSource source) const
    {
        QStringList ids;
        for (const UnifiedLauncherResult& result : query(typed, source)({}).results)
            ids.append(result.id() + u' ' + QString::number(result.score));
        return ids;
    }
    int topScore(const QString& typed, LauncherSource source) const
    {
        return query(typed, source)({}).results.value(0).score;
    }
    // Of all sources together.
    QString firstRow(const QString& typed) const
    {
        SourceAnswers answers;
        for (const LauncherSource source : launcherSources) {
            if (const SourceQuery search = query(typed, source))
                answers[answers.size()] = search({});
        }
        return mergeResults(answers, 60, LauncherQueryRouter::route(typed).searchText).results.value(0).id();
    }

    LauncherServices searched = services();
    DecimalSign decimalSign = DecimalSign::point;
};

TEST_F(LauncherSourcesTests, askWhoeverBelongsToTheScope)
{
    struct Case {
        QString typed;
        QList<LauncherSource> asked;
    };
    const QList<Case> cases = {
        {u""_s, {clipboardQuery}},
        {u" "_s, {clipboardQuery}},
        {u"term"_s, {clipboardQuery, applicationQuery, fileQuery, commandQuery}},
        {u"2+2"_s, {clipboardQuery, applicationQuery, fileQuery, calculatorQuery, commandQuery}},
        {u"clip: "_s, {clipboardQuery}},
        {u"app: "_s, {applicationQuery}},
        {u"file: "_s, {fileQuery}},
        {u"file: a"_s, {fileQuery}},
        {u"calc: "_s, {}},
        {u"calc: a"_s, {calculatorQuery}},
        {u"dev: "_s, {utilityQuery}},
        {u"dev: uuid"_s, {utilityQuery}},
        {u"cmd: "_s, {commandQuery}},
        {u"sys: "_s, {commandQuery}},
        {u"contacts: ann"_s, {commandQuery}},
        {u"link: "_s, {quicklinkQuery}}, // to say that there is no store
        {u"note: "_s, {noteQuery, commandQuery}},
    };
    for (const auto& [typed, asked] : cases) {
        QList<LauncherSource> found;
        for (const LauncherSource source : launcherSources) {
            if (query(typed, source))
                found.append(source);
        }
        EXPECT_EQ(found, asked) << typed.toStdString();
    }
}

TEST_F(LauncherSourcesTests, scoreWhatIsNoMatterOfTaste)
{
    EXPECT_EQ(answers(u"2+2"_s, calculatorQuery), QStringList{u"calculation:2+2:4 1460"_s});
    EXPECT_EQ(topScore(u"dev: timestamp 0"_s, utilityQuery), 1420);
    EXPECT_EQ(answers(u"dev: nonsense"_s, utilityQuery), QStringList());
    EXPECT_TRUE(query(u"dev: "_s, utilityQuery)({}).notice.value().startsWith("Type uuid, "_L1));
    EXPECT_EQ(query(u"dev: json pretty {a: 1}"_s, utilityQuery)({}).notice, u"This isn’t valid JSON"_s);

    EXPECT_EQ(answers(u"contacts: ann"_s, commandQuery), QStringList{u"command:contacts.open 1080"_s});
    const QStringList systemCommands = answers(u"sys: "_s, commandQuery);
    EXPECT_TRUE(systemCommands.contains(u"command:system.sleep 180"_s));
    for (const QString& id : systemCommands)
        EXPECT_TRUE(id.startsWith("command:system."_L1) && id.endsWith(" 180"_L1)) << id.toStdString();
}

TEST_F(LauncherSourcesTests, listWhatHasTheLongestNameFirst)
{
    searched.productivityStore = std::make_shared<ProductivityStore>(ProductivityStorePaths(folder.path()));
    searched.workspaceStore = std::make_shared<WorkspaceStore>(WorkspaceStorePaths{folder.path()});
    for (const QString& name :
        {u"Lock"_s, u"Address"_s, u"Address work"_s, u"Reply"_s, u"Reply no"_s, u"Reply all"_s}) {
        Snippet snippet;
        snippet.id = snippet.name = name;
        snippet.content = name == u"Reply"_s || name == u"Lock"_s ? u"{{arg}}"_s : u"the same each time"_s;
        snippet.favorite = name == u"Address"_s;
        if (name == u"Address work"_s)
            snippet.keyword = u"address"_s;
        if (name == u"Reply all"_s)
            snippet.allowedBundleIdentifiers = {u"org.example.Mail"_s};
        searched.productivityStore->upsertSnippet(snippet);
    }
    for (const QString& title : {u"Wiki"_s, u"Wiki Maps"_s}) {
        Quicklink quicklink;
        quicklink.id = quicklink.title = title;
        quicklink.target = u"https://example.org/?q={{query}}"_s;
        searched.productivityStore->upsertQuicklink(quicklink);
    }
    for (const QString& title : {u"Wiki passwords"_s, u"WIKI-123"_s, u"Wiki 2"_s}) {
        LocalNote note;
        note.id = note.title = title;
        searched.workspaceStore->upsertNote(note);
    }
    for (const QString& text : {u"Address work group"_s, u"WIKI-124"_s})
        copyText(text);
    const std::pair<QString, QString> cases[] = {
        {u"wiki maps"_s, u"quicklink:Wiki Maps"_s}, {u"wiki maps berlin"_s, u"quicklink:Wiki Maps"_s},
        {u"wiki ma"_s, u"quicklink:Wiki"_s}, // or the first row would change while "wiki matterhorn" is typed
        {u"wiki passwords"_s, u"note:Wiki passwords"_s}, {u"wiki 2"_s, u"note:Wiki 2"_s},
        {u"wiki 123"_s, u"quicklink:Wiki"_s}, // not the note "WIKI-123"
        {u"wiki 124"_s, u"quicklink:Wiki"_s}, // nor the copy
        {u"lock screen"_s, u"command:system.lock-screen"_s}, {u"address wo"_s, u"snippet:Address work"_s},
        {u"address work"_s, u"snippet:Address work"_s}, // "work" is no argument of its keyword
        {u"reply no"_s, u"snippet:Reply no"_s},
        {u"reply no thanks"_s, u"snippet:Reply"_s}, // the other one has no place for them
        {u"snip: reply all"_s, u"snippet:Reply"_s}, // nor is that one allowed here
    };
    for (const auto& [typed, first] : cases)
        EXPECT_EQ(firstRow(typed), first) << typed.toStdString();
}

TEST_F(LauncherSourcesTests, listWhatIsCalledSoAboveWhatIsMerelyNewOrUsedDaily)
{
    writeFile(QDir::home().filePath(u".local/share/applications/game.desktop"_s),
        "[Desktop Entry]\nType=Application\nName=Five Ewes or Rams\nExec=true\n");
    const Viewer viewer;
    const QString application = searched.applicationCatalog->search(u"viewer"_s, 1).value(0).application.id;
    for (int launch = 0; launch < 10; ++launch)
        searched.applicationUsage->recordLaunch(application, now);
    for (const QString& text : {u"Hello Mira, is it you?"_s, u"Viewer of Mira"_s, u"Calendar of Mira"_s,
             u"Ewes and lambs"_s, u"Five of Mira"_s, u"Documents of Mira"_s})
        copyText(text);
    storage->updateOCREnrichment(copyImage("a screenshot"), ClipboardEnrichmentState::ocrComplete, u"Trash, Photo"_s);
    searched.productivityStore = std::make_shared<ProductivityStore>(ProductivityStorePaths(folder.path()));
    for (const auto& [name, keyword] : {std::pair(u"Hello"_s, u"ew"_s), std::pair(u"Café"_s, u"verse 2"_s)}) {
        Snippet snippet;
        snippet.id = snippet.name = name;
        snippet.keyword = keyword;
        snippet.content = u"the same each time"_s;
        searched.productivityStore->upsertSnippet(snippet);
    }
    Quicklink quicklink;
    quicklink.id = quicklink.title = u"Viewer"_s;
    quicklink.target = u"https://example.org/?q={{query}}"_s;
    searched.productivityStore->upsertQuicklink(quicklink);
    searched.workspaceStore = std::make_shared<WorkspaceStore>(WorkspaceStorePaths{folder.path()});
    LocalNote note;
    for (const QString& title : {u"Viewer"_s, u"Ewes to feed"_s, u"Five things to do"_s, u"Ramshackle hut"_s}) {
        note.id = note.title = title;
        searched.workspaceStore->upsertNote(note);
    }
    for (const QString& name :
        {u"viewer.png"_s, u"sleep.txt"_s, u"Team photo.jpg"_s, u"Ogle and others.txt"_s, u"Rams sold.txt"_s})
        writeFile(folder.filePath(name), "anything");
    searched.fileSearchProvider = std::make_shared<FileSearchProvider>(QStringList{folder.path()});
    searched.fileSearchProvider->rebuildIndex();
    const std::pair<QString, QString> cases[] = {
        {u"hello"_s, u"snippet:Hello"_s}, {u"cafe\u0301"_s, u"snippet:Café"_s},
        {u"ew"_s, u"snippet:Hello"_s}, // not the viewer, which has these letters somewhere
        {u"ewe"_s, u"clipboard:"_s}, // nor here
        {u"ewes"_s, u"note:Ewes to feed"_s}, // not a game that was never played
        {u"rams"_s, u"application:"_s}, // though a file and a note begin so
        {u"five"_s, u"application:"_s}, // by its first word even before such a note, and before a copy
        {u"verse 2"_s, u"snippet:Café"_s}, {u"calendar"_s, u"command:calendar.open"_s},
        {u"documents"_s, u"command:system.open-documents"_s}, // which opens that folder
        {u"photo"_s, u"file:"_s}, // though a screenshot has the word, too
        {u"ogle"_s, u"file:"_s}, // though it is a keyword of the viewer
        {u"v"_s, u"application:"_s}, // since nothing is called so
        {u"viewer"_s, u"application:"_s}, // as every day, though there is a link, a note and a file of this name
        {u"sleep"_s, u"file:"_s}, // before that puts the computer to sleep
    };
    for (const auto& [typed, first] : cases)
        EXPECT_TRUE(firstRow(typed).startsWith(first))
            << typed.toStdString() << " gives " << firstRow(typed).toStdString();
}

TEST_F(LauncherSourcesTests, listCopiesBetweenProgramsAndFilesWhereWordsHaveNoBlanks)
{
    for (const auto& [file, name] : {std::pair(u"settings"_s, "システム設定"_ba), std::pair(u"terminal"_s, "الطرفية"_ba)}) {
        writeFile(QDir::home().filePath(u".local/share/applications/%1.desktop"_s.arg(file)),
            "[Desktop Entry]\nType=Application\nExec=true\nName=" + name + '\n');
    }
    writeFile(folder.filePath(u"夏の旅行の写真.txt"_s), "anything");
    searched.fileSearchProvider = std::make_shared<FileSearchProvider>(QStringList{folder.path()});
    searched.fileSearchProvider->rebuildIndex();
    copyText(u"プリンターの設定を変更"_s);
    copyText(u"افتح الطرفية"_s);
    const std::pair<QString, QString> cases[] = {
        {u"設定"_s, u"application:settings"_s},
        {u"طرفية"_s, u"application:terminal"_s},
        {u"旅行"_s, u"clipboard:"_s + copyText(u"来月の旅行は中止"_s)},
    };
    for (const auto& [typed, first] : cases)
        EXPECT_TRUE(firstRow(typed).startsWith(first))
            << typed.toStdString() << " gives " << firstRow(typed).toStdString();
}

TEST_F(LauncherSourcesTests, listAProgramThatIsUsedDailyByWhatItIs)
{
    for (const auto& [file, entry] : {std::pair(u"pad"_s, "Name=Pad\nGenericName=Scribble Tool\nKeywords=email;"),
             std::pair(u"settings"_s, "Name=Scribble Tool Settings")}) {
        writeFile(QDir::home().filePath(u".local/share/applications/%1.desktop"_s.arg(file)),
            "[Desktop Entry]\nType=Application\nExec=true\n"_ba + entry + '\n');
    }
    const QString pad = searched.applicationCatalog->search(u"pad"_s, 1).value(0).application.id;
    for (int launch = 0; launch < 10; ++launch)
        searched.applicationUsage->recordLaunch(pad, now);
    copyText(u"Sent by mail"_s, std::chrono::hours(24));
    for (const QString& typed : {u"scribble tool"_s, u"mail"_s})
        EXPECT_EQ(firstRow(typed), "application:"_L1 + pad) << typed.toStdString();
}

TEST_F(LauncherSourcesTests, listANumberThatIsThereAboveTheSumThatItCouldBe)
{
    searched.workspaceStore = std::make_shared<WorkspaceStore>(WorkspaceStorePaths{folder.path()});
    LocalNote note;
    note.id = note.title = u"Hours of 2026-10"_s;
    searched.workspaceStore->upsertNote(note);
    note.id = note.title = u"CV"_s;
    note.body = u"Born 1985 in Rome. 24.12.2026 65 kg. Invoice 2026-118 of 2000-350 euro, call 555-1234. "
                "Invoices 26-118 and 119/2026. E-18 is the pump. Open 8-12."_s;
    searched.workspaceStore->upsertNote(note);
    for (const QString& sum : {u"2026-380"_s, u"50-120"_s}) // and pasted into the launcher
        copyText(sum);
    copyText(u"Paid on 2026-10-30"_s);
    const QString telephone = u"clipboard:"_s + copyText(u"555-9876"_s);
    const QString order = u"clipboard:"_s + copyText(u"2026-119"_s);
    copyText(u"Order 2026-119/b"_s);
    const std::pair<QString, QString> cases[] = {
        {u"2026-10"_s, u"note:Hours of 2026-10"_s},
        {u"2026-118"_s, u"note:CV"_s},
        {u"555-1234"_s, u"note:CV"_s},
        {u"26-118"_s, u"note:CV"_s},
        {u"119/2026"_s, u"note:CV"_s},
        {u"e-18"_s, u"note:CV"_s},
        {u"555-9876"_s, telephone},
        {u"５５５−９８７６"_s, telephone}, // as Japanese input methods write it
        {u"2026-119"_s, order},
        {u"clip: 2026-119"_s, order},
        {u"8-12"_s, u"calculation:8-12:-4"_s},
        {u"26-119"_s, u"calculation:26-119:-93"_s},
        {u"2026-1985"_s, u"calculation:2026-1985:41"_s},
        {u"2026-65"_s, u"calculation:2026-65:1961"_s},
        {u"2026-11"_s, u"calculation:2026-11:2015"_s},
        {u"2000-350"_s, u"calculation:2000-350:1650"_s},
        {u"2026-380"_s, u"calculation:2026-380:1646"_s},
        {u"50-120"_s, u"calculation:50-120:-70"_s},
    };
    for (const auto& [typed, first] : cases)
        EXPECT_EQ(firstRow(typed), first) << typed.toStdString();
}

TEST_F(LauncherSourcesTests, openNoNoteForTheNumbersOfASum)
{
    searched.workspaceStore = std::make_shared<WorkspaceStore>(WorkspaceStorePaths{folder.path()});
    LocalNote note;
    note.id = note.title = u"Bike $1,234.50, 2 wheels, see p. 9 to 12"_s;
    searched.workspaceStore->upsertNote(note);
    copyText(u"$1,234.50"_s);
    EXPECT_EQ(query(u"$1,234.50/2"_s, noteQuery)({}).results.size(), 0);
    for (const QString& typed : {u"$1,234.50"_s, u"p. 9-12"_s, u"note: $1,234.50/2"_s})
        EXPECT_EQ(query(typed, noteQuery)({}).results.size(), 1) << typed.toStdString();
}

TEST_F(LauncherSourcesTests, sayWhySomeSumsHaveNoAnswer)
{
    const std::pair<QString, std::optional<QString>> cases[] = {
        {u"1/0"_s, u"Nothing can be divided by zero"_s},
        {u"time in Tokyo"_s, u"Name the time zone as in “time in Asia/Tokyo”"_s},
        {u"1,5 * 2"_s, u"Write numbers without a comma: 1.5 or 1000"_s},
        {u"1,000,000 / 2"_s, u"Write numbers without a comma: 1.5 or 1000"_s},
        {u"calc: 1,5 km to m"_s, u"Write numbers without a comma: 1.5 or 1000"_s},
        {u"12,5km in mi"_s, u"Write numbers without a comma: 1.5 or 1000"_s},
        {u"10km to mi"_s, u"Leave a blank before the unit: 10 km to mi"_s},
        {u"10km In mi"_s, u"Write “to” between the units: 10 km to mi"_s},
        {u"5 in in cm"_s, u"Write “to” between the units: 5 in to cm"_s}, {u"100 usd in eur"_s, std::nullopt},
        {u"2 tickets to Rome, please"_s, std::nullopt}, {u"2+"_s, std::nullopt}, // more may follow
    };
    for (const auto& [typed, notice] : cases) {
        const SourceAnswer answer = query(typed, calculatorQuery)({});
        EXPECT_EQ(answer.notice, notice) << typed.toStdString();
        EXPECT_TRUE(answer.results.isEmpty());
    }
}

TEST_F(LauncherSourcesTests, answerSumsInTheUsersOwnSigns)
{
    copyText(u"1,5 of 2"_s);
    EXPECT_EQ(firstRow(u"１２＋３４"_s), u"calculation:１２＋３４:46"_s);
    EXPECT_EQ(query(u"１，０００＋１"_s, calculatorQuery)({}).notice, u"Write numbers without a comma: 1.5 or 1000"_s);

    decimalSign = DecimalSign::comma;
    EXPECT_EQ(firstRow(u"1,5 * 2,5"_s), u"calculation:1,5 * 2,5:3,75"_s);
    EXPECT_EQ(firstRow(u"1\u202F234,5*2"_s), u"calculation:1\u202F234,5*2:2469"_s);
    const std::pair<QString, std::optional<QString>> notices[] = {
        {u"12,5km in mi"_s, u"Write “to” between the units: 12,5 km to mi"_s},
        {u"12,5km to mi"_s, u"Leave a blank before the unit: 12,5 km to mi"_s},
        {u"1,000,000 / 2"_s, u"Write numbers as 1,5 or 1000"_s},
        {u"1.250+19%"_s, u"Write numbers as 1,5 or 1000"_s},
        {u"1.250km in mi"_s, u"Write numbers as 1,5 or 1000"_s},
        {u"24.12.-31.12."_s, std::nullopt},
    };
    for (const auto& [typed, notice] : notices)
        EXPECT_EQ(query(typed, calculatorQuery)({}).notice, notice) << typed.toStdString();
}

TEST_F(LauncherSourcesTests, listNoSettingAboveTheCommandThatWasTyped)
{
    searched.workspaceStore = std::make_shared<WorkspaceStore>(WorkspaceStorePaths{folder.path()});
    for (const CommandDescriptor& command : BuiltinCommands::prototype()) {
        const SourceQuery settings = query(command.title, settingQuery);
        if (!settings) // as for "Window: Center", which asks for windows alone
            continue;
        const QList<UnifiedLauncherResult> commands = query(command.title, commandQuery)({}).results;
        const auto typed = std::ranges::find(commands, "command:"_L1 + command.id.rawValue, &UnifiedLauncherResult::id);
        ASSERT_NE(typed, commands.end()) << command.title.toStdString();
        for (const UnifiedLauncherResult& setting : settings({}).results) {
            const QString title = setting.as<WorkspaceSettingMatch>()->title;
            EXPECT_TRUE(setting.score < typed->score || title == command.title) // which may open the same page
                << command.title.toStdString() << " is listed below " << title.toStdString();
        }
    }
}

TEST_F(LauncherSourcesTests, findWhatActsAtOnceByScatteredLettersOnlyWhereItIsLookedFor)
{
    const Viewer viewer;
    searched.workspaceStore = std::make_shared<WorkspaceStore>(WorkspaceStorePaths{folder.path()});
    const std::tuple<LauncherSource, QString, QString> cases[] = {
        {commandQuery, u"wifi"_s, u"cmd: wifi"_s}, // in "Window: Left Third"
        {settingQuery, u"help"_s, u"settings: help"_s}, // in "Hide Result Type Badges"
        {applicationQuery, u"iwr"_s, u"app: iwr"_s}, // in "Viewer", as "offer" is in "LibreOffice Writer"
    };
    for (const auto& [source, typed, scoped] : cases) {
        EXPECT_EQ(answers(typed, source), QStringList());
        EXPECT_FALSE(answers(scoped, source).isEmpty()) << scoped.toStdString();
    }
}

TEST_F(LauncherSourcesTests, liftWhatTheUserPinned)
{
    writeFile(QDir::home().filePath(u".local/share/applications/abacus.desktop"_s),
        "[Desktop Entry]\nType=Application\nName=Abacus\nExec=true\n");
    const Viewer viewer;
    const int application = topScore(u"viewer"_s, applicationQuery);
    searched.applicationUsage->togglePinned(
        searched.applicationCatalog->search(u"viewer"_s, 1).value(0).application.id);
    EXPECT_EQ(topScore(u"viewer"_s, applicationQuery), application + ApplicationUsageStore::rules.pinned);
    const SourceAnswer firstOfAll = applicationQuery({LauncherQueryRouter::route(u"app: "_s), 1}, searched)({});
    EXPECT_TRUE(firstOfAll.results.value(0).id().contains("viewer"_L1)) << "above those that come first by their name";

    writeFile(folder.filePath(u"packing list"_s), "socks");
    searched.fileSearchProvider = std::make_shared<FileSearchProvider>(QStringList{folder.path()});
    searched.fileSearchProvider->rebuildIndex();
    const int file = topScore(u"packing"_s, fileQuery);
    searched.fileUsage->togglePinned(folder.filePath(u"packing list"_s));
    EXPECT_EQ(topScore(u"packing"_s, fileQuery), file + FileUsageStore::rules.pinned);
}

TEST_F(LauncherSourcesTests, listTheNewestOfFilesThatFitAlikeAndTellThatThereAreMore)
{
    for (int month = 1; month <= 36; ++month) {
        const QString path = folder.filePath(u"timesheet %1.txt"_s.arg(month));
        writeFile(path, "hours");
        QFile file(path);
        ASSERT_TRUE(file.open(QFile::ReadWrite));
        file.setFileTime(QDateTime::currentDateTime().addMonths(month - 48), QFile::FileModificationTime);
    }
    searched.fileSearchProvider = std::make_shared<FileSearchProvider>(QStringList{folder.path()});
    searched.fileSearchProvider->rebuildIndex();
    const SourceAnswer some = query(u"timesheet"_s, fileQuery)({});
    EXPECT_EQ(some.results.size(), 32);
    EXPECT_EQ(some.results.value(0).as<FileSearchMatch>()->name(), u"timesheet 36.txt"_s);
    EXPECT_EQ(some.hasMore, true);
    const SourceAnswer all = fileQuery({LauncherQueryRouter::route(u"timesheet"_s), 110}, searched)({});
    EXPECT_EQ(all.results.size(), 36);
    EXPECT_EQ(all.hasMore, std::nullopt);

    searched.fileUsage->togglePinned(folder.filePath(u"timesheet 1.txt"_s));
    const SourceAnswer pinned = query(u"timesheet"_s, fileQuery)({});
    EXPECT_EQ(pinned.results.size(), 32);
    EXPECT_EQ(pinned.results.value(0).as<FileSearchMatch>()->name(), u"timesheet 1.txt"_s) << "though it is the oldest";
}

TEST_F(LauncherSourcesTests, listFilesThatMerelyHaveTheLettersOfTwoWordsOnlyAmongFiles)
{
    const QStringList named = {u"Station report, eight pages.odt"_s, u"Substations 2026 (eighth).txt"_s};
    for (const QString& name : named + QStringList{u"test negation undefined right 12.jpg"_s})
        writeFile(folder.filePath(name), "anything");
    searched.fileSearchProvider = std::make_shared<FileSearchProvider>(QStringList{folder.path()});
    searched.fileSearchProvider->rebuildIndex();
    const auto found = [this](const QString& typed) {
        QStringList names;
        for (const UnifiedLauncherResult& result : query(typed, fileQuery)({}).results)
            names.append(result.as<FileSearchMatch>()->name());
        std::ranges::sort(names);
        return names;
    };
    EXPECT_EQ(found(u"station eight"_s), named);
    EXPECT_EQ(found(u"file: station eight"_s).size(), 3);
    EXPECT_EQ(found(u"tstnegright"_s).size(), 1) << "an abbreviation";
}

TEST_F(LauncherSourcesTests, sayWhyNoFileIsFound)
{
    const auto notice = [this](const QStringList& locations, const QString& typed) {
        searched.fileSearchProvider = std::make_shared<FileSearchProvider>(locations);
        searched.fileSearchProvider->rebuildIndex();
        return query(typed, fileQuery)({}).notice;
    };
    EXPECT_EQ(notice({}, u"file: zebra"_s), u"There is no search location yet. Add one with Ctrl+Alt+F."_s);
    EXPECT_EQ(notice({}, u"zebra"_s), std::nullopt);
    EXPECT_EQ(notice({folder.path()}, u"file: zebra"_s), std::nullopt);
    for (const QString& tooShort : {u"file: "_s, u"file: r"_s})
        EXPECT_EQ(notice({folder.path()}, tooShort), u"Type a name to find a file."_s);
}
