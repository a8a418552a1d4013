#include "Launcher/UnifiedLauncherModel.h"

#include "Background/Pause.h"
#include "Base/Files.h"
#include "DravlinApp/Launcher/LauncherTesting.h"
#include "Launcher/LauncherSearch.h"
#include "Launcher/SourceAnswer.h"
#include "Queries/LauncherSources.h"
#include "Recording/UserDefaultsClipboardExclusionStore.h"
#include "Support/FullDisk.h"

#include <QSignalSpy>
#include <QTest>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class UnifiedLauncherModelTests : public LauncherTesting {
protected:
    bool isDone() const
    {
        return QTest::qWaitFor([this] { return !model.isLoading(); });
    }
    static const StoredClipboardItem& item(const UnifiedLauncherResult& result)
    {
        return *result.as<StoredClipboardItem>();
    }

    UnifiedLauncherModel model{services(), launcherSources};
};

TEST_F(UnifiedLauncherModelTests, findsWhatIsTypedWhenTheTypingPauses)
{
    copyText(u"quarterly report"_s);
    QSignalSpy published(&model, &UnifiedLauncherModel::resultsChanged);
    for (const QString& typed : {u"q"_s, u"qu"_s, u"quarter"_s}) {
        model.type(typed);
        QTest::qWait(10);
    }
    EXPECT_TRUE(model.isLoading());
    EXPECT_EQ(published.size(), 0) << "the first two searches never began";
    ASSERT_TRUE(isDone());
    ASSERT_FALSE(model.results().isEmpty());
    EXPECT_EQ(item(model.results().first()).normalizedText, u"quarterly report"_s);
    EXPECT_EQ(model.selectedResultID(), model.results().first().id());
}

// Return right after typing must not run what was listed for the text before.
TEST_F(UnifiedLauncherModelTests, holdsAnActionUntilTheRowsBelongToTheText)
{
    copyText(u"a password"_s);
    model.resetForPresentation();
    ASSERT_TRUE(isDone());

    QStringList ran;
    const auto run = [&](const UnifiedLauncherResult& result) { ran.append(result.id()); };
    model.type(u"2+2"_s);
    model.withSelectedResult(run);
    EXPECT_EQ(ran, QStringList());
    EXPECT_TRUE(QTest::qWaitFor([&] { return !ran.isEmpty(); }));
    model.withSelectedResult(run);
    EXPECT_EQ(ran, QStringList({u"calculation:2+2:4"_s, u"calculation:2+2:4"_s}));

    ran.clear();
    model.type(u"3+3"_s);
    model.withSelectedResult(run);
    model.type(u"4+4"_s);
    model.withSelectedResult(run);
    model.resetForPresentation();
    ASSERT_TRUE(isDone());
    model.type(u"5+5"_s);
    model.withSelectedResult(run);
    model.setSeen(false);
    ASSERT_TRUE(isDone());
    model.type(u"calc: no question"_s);
    model.withSelectedResult(run);
    ASSERT_TRUE(isDone());
    model.setScopePrefix({});
    ASSERT_TRUE(isDone());
    EXPECT_EQ(ran, QStringList()) << "called off three times, and then there was nothing to run";
}

// As in "type, Down, Return" from a practised hand.
TEST_F(UnifiedLauncherModelTests, movesTheSelectionInTheRowsOfTheText)
{
    for (int age = 0; age < 6; ++age) // the reports stand below the others
        copyText((age < 3 ? u"other %1"_s : u"report %1"_s).arg(age), std::chrono::minutes(age));
    model.resetForPresentation();
    ASSERT_TRUE(isDone());

    QString ran;
    model.type(u"clip: report"_s);
    model.moveSelection(+1);
    model.moveSelection(+1);
    model.withSelectedResult([&](const UnifiedLauncherResult& result) { ran = result.id(); });
    ASSERT_TRUE(isDone());
    ASSERT_EQ(model.results().size(), 3);
    EXPECT_EQ(ran, model.results().last().id());

    model.type(u"clip: rep"_s);
    model.moveSelection(+1);
    model.type(u"clip: repo"_s);
    ASSERT_TRUE(isDone());
    EXPECT_EQ(model.selectedResultID(), model.results().first().id());
}

TEST_F(UnifiedLauncherModelTests, setsAQueryItselfAndSearchesOnce)
{
    QSignalSpy queries(&model, &UnifiedLauncherModel::queryChanged);
    QSignalSpy published(&model, &UnifiedLauncherModel::resultsChanged);
    model.setScopePrefix(u"clip: "_s);
    EXPECT_EQ(queries.size(), 1);
    EXPECT_EQ(model.query(), u"clip: "_s);
    ASSERT_TRUE(isDone());
    EXPECT_EQ(published.size(), 1);
    EXPECT_EQ(model.scope(), LauncherQueryScope::clipboard);
    model.setScopePrefix(u"file: "_s);
    EXPECT_EQ(model.scope(), LauncherQueryScope::files);
}

TEST_F(UnifiedLauncherModelTests, followsALateAnswerOnlyWhereTheUserStillIs)
{
    struct Case {
        std::function<void()> goOn;
        bool isOver;
        QString query;
    };
    const Case cases[] = {
        {[] {}, false, u"note: "_s},
        {[this] { model.type(u"new note!"_s); }, false, u"new note!"_s}, // for the window that is to come
        {[this] { model.type(u"fire"_s); }, true, u"fire"_s},
        {[this] { model.setSeen(false); }, true, u"new note"_s},
        {[this] { model.resetForPresentation(); }, true, QString()},
    };
    for (const auto& [goOn, isOver, query] : cases) {
        model.resetForPresentation();
        model.type(u"new note"_s);
        const Occasion asked = model.occasion();
        goOn();
        EXPECT_EQ(asked.isOver(), isOver) << query.toStdString();
        EXPECT_EQ(model.leadTo(u"note: "_s, asked), query == "note: "_L1);
        EXPECT_EQ(model.query(), query);
    }
}

TEST_F(UnifiedLauncherModelTests, loadsMoreUntilTheLastPage)
{
    for (int age = 0; age < 490; ++age)
        copyText(u"item %1"_s.arg(age), std::chrono::minutes(age));
    model.resetForPresentation();
    ASSERT_TRUE(isDone());
    EXPECT_EQ(model.results().size(), 24);

    for (int page = 1; page <= 9; ++page) {
        ASSERT_TRUE(model.canLoadMore());
        model.loadMore();
        ASSERT_TRUE(isDone());
        EXPECT_EQ(model.results().size(), 24 + 50 * page);
    }
    EXPECT_FALSE(model.canLoadMore()) << "there is more, but no page for it";
    for (qsizetype row = 1; row < model.results().size(); ++row)
        EXPECT_GT(item(model.results()[row - 1]).lastCapturedAt, item(model.results()[row]).lastCapturedAt);
}

TEST_F(UnifiedLauncherModelTests, goesOnWithTheNextPageAboveOldFavourites)
{
    for (int age = 0; age < 80; ++age)
        copyText(u"item %1"_s.arg(age), std::chrono::minutes(age));
    for (const QString& text : {u"one"_s, u"two"_s})
        storage->setFavorite(copyText(text, 72h), true);
    model.resetForPresentation();
    ASSERT_TRUE(isDone());
    for (qsizetype end = 24; end <= 74; end += 50) {
        model.select(model.results()[end].id());
        EXPECT_TRUE(item(*model.selectedResult()).favorite);
        model.loadMore();
        ASSERT_TRUE(isDone());
        EXPECT_EQ(model.selectedResultID(), model.results()[end].id());
        EXPECT_FALSE(item(*model.selectedResult()).favorite);
    }
}

TEST_F(UnifiedLauncherModelTests, keepsTheSelectionWhenARefreshBringsTheSameRows)
{
    for (int number = 0; number < 5; ++number)
        copyText(u"open %1"_s.arg(number));
    model.type(u"open"_s);
    ASSERT_TRUE(isDone());
    qsizetype copied = 0;
    while (!model.results()[copied].as<StoredClipboardItem>())
        ++copied;
    const QString id = model.results()[copied].id();
    model.select(id);

    bool wasKept = true;
    QObject::connect(&model, &UnifiedLauncherModel::selectionChanged, [&] { wasKept = false; });
    model.refresh();
    ASSERT_TRUE(isDone());
    EXPECT_TRUE(wasKept);
    EXPECT_EQ(model.selectedResultID(), id);
}

TEST_F(UnifiedLauncherModelTests, takesInANewCopyAndKeepsTheStatusAndTheUsersSelection)
{
    const auto listed = [this](const QString& text, std::chrono::seconds age) {
        const QString id = "clipboard:"_L1 + copyText(text, age);
        model.askAgain(clipboardQuery);
        EXPECT_TRUE(QTest::qWaitFor([&] { return !model.results().isEmpty() && model.results().first().id() == id; }));
        return id;
    };
    model.resetForPresentation();
    const QString first = listed(u"first"_s, 30s);
    model.setStatusMessage(u"Pinned"_s);
    const QString second = listed(u"second"_s, 20s);
    EXPECT_EQ(model.selectedResultID(), second);

    model.select(first);
    listed(u"third"_s, 10s);
    EXPECT_EQ(model.selectedResultID(), first);
    EXPECT_EQ(model.statusMessage(), u"Pinned"_s);
}

// Else the copy before would pass for the last one, and Return would paste it.
TEST_F(UnifiedLauncherModelTests, tellsOfALostCopyUntilTheNextIsSaved)
{
    copyText(u"before"_s);
    withFullDisk(1'000'000, [this] { EXPECT_THROW(copyImage(QByteArray(2'000'000, 'x')), Error<FileError>); });
    model.resetForPresentation();
    ASSERT_TRUE(isDone());
    EXPECT_EQ(model.statusMessage(), u"Your last copy could not be saved. Is the disk full?"_s);
    EXPECT_EQ(model.results().size(), 1);

    copyText(u"after"_s);
    model.askAgain(clipboardQuery);
    ASSERT_TRUE(QTest::qWaitFor([this] { return model.results().size() == 2; }));
    EXPECT_EQ(model.statusMessage(), std::nullopt);
}

TEST_F(UnifiedLauncherModelTests, tellsThatNothingIsRecordedWhileTheExclusionsCannotBeRead)
{
    copyText(u"before"_s);
    PreferenceSuite list(UserDefaultsClipboardExclusionStore::applicationSuite);
    list.change([](Json::Object& values) { values[u"excludedBundleIdentifiers"_s] = {u"bank"_s}; });
    const auto removal = qScopeGuard([&list] { list.remove(); });
    model.resetForPresentation();
    ASSERT_TRUE(isDone());
    EXPECT_EQ(model.statusMessage(), u"Nothing is recorded: the list of excluded apps can’t be read."_s);
    EXPECT_EQ(model.results().size(), 1);
}

TEST_F(UnifiedLauncherModelTests, keepsPresentedRowsUntilTheTextChanges)
{
    const QString copied = "clipboard:"_L1 + copyText(u"copied"_s);
    const auto ids = [this] {
        QStringList listed;
        for (const UnifiedLauncherResult& result : model.results())
            listed.append(result.id());
        return listed;
    };
    const CommandID command{u"sdk.e.c"_s};
    const QList<UnifiedLauncherResult> rows = sdkLauncherResults({{.title = u"a"_s}, {.title = u"b"_s}}, command);
    const QStringList presented = {u"sdk-result:sdk.e.c:0"_s, u"sdk-result:sdk.e.c:1"_s};

    model.resetForPresentation(); // whose answers are still to come
    model.present(model.occasion(), rows, u"Two rows"_s);
    model.askAgain(clipboardQuery);
    model.refresh(); // as when an earlier extension ends
    QTest::qWait(100);
    EXPECT_EQ(ids(), presented);
    EXPECT_EQ(model.selectedResultID(), presented.first());
    EXPECT_EQ(model.statusMessage(), u"Two rows"_s);
    EXPECT_FALSE(model.isLoading() || model.canLoadMore());

    model.resetForPresentation();
    ASSERT_TRUE(isDone());
    EXPECT_EQ(ids(), QStringList(copied));
    EXPECT_FALSE(model.canLoadMore()) << "there is no more";

    model.present({model.occasion().end, u"ext: c"_s}, rows, u"Two rows"_s);
    EXPECT_EQ(ids(), QStringList(copied)) << "the user has gone on to something else";
}

TEST_F(UnifiedLauncherModelTests, listsTheOtherSourcesWhenOneFails)
{
    const LauncherSource sources[] = {
        [](auto&, auto&) -> SourceQuery { return [](std::stop_token) -> SourceAnswer { throw std::bad_alloc(); }; },
        [](const LauncherSearch& search, auto&) -> SourceQuery {
            const CalculationResult target{u"from"_s, search.targetBundleIdentifier.value(), {}};
            return [target](std::stop_token) { return SourceAnswer{{{target}}}; };
        },
    };
    UnifiedLauncherModel other({}, sources);
    other.resetForPresentation(u"org.example.Editor"_s);
    ASSERT_TRUE(QTest::qWaitFor([&] { return !other.isLoading(); }));
    EXPECT_EQ(other.selectedResultID(), u"calculation:from:org.example.Editor"_s);
}

TEST_F(UnifiedLauncherModelTests, listsTheOtherSourcesWhenOneHangs)
{
    static std::atomic<int> calls = 0;
    static std::promise<void> returned;
    static const auto back = returned.get_future().share();
    const LauncherSource sources[] = {
        [](const LauncherSearch& search, auto&) -> SourceQuery {
            return [text = search.route.searchText](std::stop_token) {
                ++calls;
                back.wait();
                return SourceAnswer{{{CalculationResult{text, u"answer"_s, {}}}}};
            };
        },
        [](const LauncherSearch&, auto&) -> SourceQuery {
            return [](std::stop_token) { return SourceAnswer{{{CalculationResult{u"other"_s, u"answer"_s, {}}}}}; };
        },
    };
    UnifiedLauncherModel other({}, sources);
    other.setScopePrefix(u"first"_s);
    ASSERT_TRUE(QTest::qWaitFor([&] { return calls == 1; }));
    for (int search = 0; search < 40; ++search)
        other.setScopePrefix(QString::number(search));
    bool isListed = false;
    other.withSelectedResult([&](const UnifiedLauncherResult&) { isListed = true; });
    ASSERT_TRUE(QTest::qWaitFor([&] { return isListed; }));
    EXPECT_EQ(calls, 1);
    returned.set_value();
    ASSERT_TRUE(QTest::qWaitFor([&] { return !other.isLoading(); }));
    ASSERT_EQ(other.results().size(), 2);
    EXPECT_EQ(other.results().first().id(), u"calculation:39:answer"_s);
    EXPECT_EQ(calls, 2);
}

TEST_F(UnifiedLauncherModelTests, keepsAKeyForTheRowOfASlowSource)
{
    const LauncherSource sources[] = {
        [](auto&, auto&) -> SourceQuery { return [](std::stop_token) { return SourceAnswer(); }; },
        [](auto&, auto&) -> SourceQuery {
            return [](std::stop_token stop) {
                pause(400ms, stop); // longer than the rows of the others wait
                return SourceAnswer{{{CalculationResult{u"slow"_s, u"row"_s, {}}}}};
            };
        },
    };
    UnifiedLauncherModel other({}, sources);
    other.type(u"slow"_s);
    bool hasRun = false;
    other.withSelectedResult([&](const UnifiedLauncherResult&) { hasRun = true; });
    EXPECT_TRUE(QTest::qWaitFor([&] { return hasRun; }));
}

// The newest copy stands in the list until the first file is found, and may be a private one.
TEST_F(UnifiedLauncherModelTests, runsNoRowOfTheTextBeforeHoweverLateTheKeyComes)
{
    static std::promise<void> disk;
    static const auto isReady = disk.get_future().share();
    const LauncherSource sources[] = {
        [](const LauncherSearch& search, auto&) -> SourceQuery {
            return [text = search.route.searchText](std::stop_token) {
                if (!text.isEmpty())
                    isReady.wait();
                return SourceAnswer{{{CalculationResult{text, u"row"_s, {}}}}};
            };
        },
    };
    UnifiedLauncherModel other({}, sources);
    other.resetForPresentation();
    ASSERT_TRUE(QTest::qWaitFor([&] { return !other.isLoading(); }));
    other.type(u"budget"_s);
    QTest::qWait(400); // longer than a key waits for rows to come together
    QString ran;
    other.moveSelection(+1);
    other.withSelectedResult([&](const UnifiedLauncherResult& result) { ran = result.id(); });
    EXPECT_EQ(ran, QString());
    disk.set_value();
    EXPECT_TRUE(QTest::qWaitFor([&] { return ran == "calculation:budget:row"_L1; }));
}
