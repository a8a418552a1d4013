#include "DravlinStorage/Documents/DocumentTesting.h"
#include "Support/FullDisk.h"

#include <QDir>
#include <QRandomGenerator>

#include <future>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

class DocumentStoreTests : public DocumentTesting {
protected:
    template <typename Store>
    void expectToLeaveWhatItCannotRead(const DocumentStorePaths<Store>& paths, qsizetype maximumBytes)
    {
        const QByteArray sound = contentsOf(paths.document);
        const std::pair<QByteArray, QString> cases[] = {
            {"", u"corruptDocument"_s},
            {sound.chopped(1), u"corruptDocument"_s},
            {QByteArray(sound).replace("[]", "[{}]"), u"corruptDocument"_s},
            {QByteArray(sound).replace(R"("formatVersion":1)", R"("formatVersion":2)"),
                u"unsupportedFormatVersion(2)"_s},
            {sound.leftJustified(maximumBytes + 1), u"documentTooLarge"_s},
            {sound.leftJustified(maximumBytes), {}},
        };
        for (const auto& [contents, failure] : cases) {
            Files::write(paths.document, contents);
            EXPECT_EQ(failureOf([&] { Store{paths}; }), failure) << paths.document.toStdString();
            EXPECT_TRUE(contentsOf(paths.document) == contents);
        }
    }
};

TEST_F(DocumentStoreTests, beginWithEmptyDocumentsInTheUsersFolder)
{
    const ProductivityStore links(ProductivityStorePaths::applicationSupport());
    const WorkspaceStore notes(WorkspaceStorePaths::applicationSupport());
    const WindowLayoutStore windows(WindowLayoutStorePaths::applicationSupport());

    const auto stored = [](const QString& name) { return contentsOf(UserFolders::applicationSupport() + name); };
    EXPECT_TRUE(stored(u"/Productivity/productivity.json"_s)
                    .startsWith(R"({"formatVersion":1,"quicklinks":[],"snippets":[],)"));
    EXPECT_TRUE(stored(u"/WindowLayouts/window-layouts.json"_s).startsWith(R"({"formatVersion":1,"layouts":[],)"));
    EXPECT_EQ(
        Json::decode<WorkspaceDocument>(stored(u"/Workspace/workspace.json"_s)).preferences, WorkspacePreferences());
}

TEST_F(DocumentStoreTests, leaveWhatTheyCannotRead)
{
    expectToLeaveWhatItCannotRead(productivityPaths, 33'554'432);
    expectToLeaveWhatItCannotRead(workspacePaths, 16'777'216);
    expectToLeaveWhatItCannotRead(layoutPaths, 2'097'152);
}

TEST_F(DocumentStoreTests, writeThroughALinkOfTheUsers)
{
    ASSERT_TRUE(QFile::rename(workspacePaths.document, path(u"elsewhere.json"_s)));
    ASSERT_TRUE(QFile::link(path(u"elsewhere.json"_s), workspacePaths.document));
    WorkspaceStore(workspacePaths).upsertNote(note(u"linked"_s));
    EXPECT_TRUE(contentsOf(path(u"elsewhere.json"_s)).contains("linked"));
}

TEST_F(DocumentStoreTests, keepTheOldDocumentWhenTheDiskIsFull)
{
    workspace->upsertNote(note(u"old"_s));
    const WorkspaceDocument before = workspace->snapshot();
    const QByteArray stored = contentsOf(workspacePaths.document);
    const auto save = [this] { workspace->upsertNote(note(u"new"_s, bytes(5000))); };

    EXPECT_EQ(withFullDisk(2000, [&] { return errorOf<FileError>(save); }), FileError::diskFull);
    EXPECT_EQ(workspace->snapshot(), before);
    EXPECT_EQ(workspace->searchIndex().notes({}, 10).size(), 1);
    EXPECT_EQ(contentsOf(workspacePaths.document), stored);
    EXPECT_EQ(QDir(workspacePaths.root).entryList(QDir::Files | QDir::Hidden).size(), 1);

    save();
    EXPECT_EQ(workspace->searchIndex().notes({}, 10).size(), 2);
}

TEST_F(DocumentStoreTests, keepTheOldDocumentOrTheNewWhenKilled)
{
    // Every save puts the next number into all notes, and is reported when it is done.
    const auto saveForEver = [this](int reports) {
        WorkspaceStore store(workspacePaths);
        for (int number = 0;; ++number) {
            store.replaceDocument({1, many(20, note({}, QString::number(number).leftJustified(50'000))), {}, {}});
            if (::write(reports, ".", 1) != 1)
                return;
        }
    };
    for (int round = 0; round < 20; ++round) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        const pid_t child = fork();
        if (child == 0) {
            failureOf([&] { saveForEver(ends[1]); });
            ::_exit(1);
        }
        ::close(ends[1]);
        char report;
        ASSERT_EQ(::read(ends[0], &report, 1), 1);
        std::this_thread::sleep_for(std::chrono::microseconds(QRandomGenerator::global()->bounded(20'000)));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        int lastReported = 0;
        while (::read(ends[0], &report, 1) == 1)
            ++lastReported;
        ::close(ends[0]);

        const QList<LocalNote> notes = WorkspaceStore(workspacePaths).snapshot().notes;
        const int found = notes.value(0).body.toInt();
        EXPECT_TRUE(found == lastReported || found == lastReported + 1) << found << " after " << lastReported;
        EXPECT_EQ(notes, many(20, note({}, QString::number(found).leftJustified(50'000))));
    }
}

TEST_F(DocumentStoreTests, loseNoChangeOfSeveralThreads)
{
    std::vector<std::jthread> threads;
    for (int thread = 0; thread < 4; ++thread) {
        threads.emplace_back([this, thread] {
            for (int count = 1; count <= 10; ++count) {
                workspace->upsertNote(note(u"%1.%2"_s.arg(thread).arg(count)));
                EXPECT_GE(workspace->searchIndex().notes({}, 200).size(), count);
            }
        });
    }
    threads.clear();
    EXPECT_EQ(WorkspaceStore(workspacePaths).snapshot().notes.size(), 40);
}

TEST_F(DocumentStoreTests, answerInTheMiddleOfAChange)
{
    struct OpenStore : WorkspaceStore {
        using WorkspaceStore::change;
        using WorkspaceStore::WorkspaceStore;
    };
    OpenStore store(workspacePaths);
    std::future<qsizetype> found;
    store.change([&](WorkspaceDocument& document) {
        document.notes.append(note(u"new"_s));
        found = std::async(std::launch::async,
            [&store] { return store.snapshot().notes.size() + store.searchIndex().notes({}, 10).size(); });
        EXPECT_EQ(found.wait_for(std::chrono::seconds(20)), std::future_status::ready);
        return true;
    });
    EXPECT_EQ(found.get(), 0);
}
