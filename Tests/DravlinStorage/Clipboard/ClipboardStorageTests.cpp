#include "Clipboard/ClipboardStorage.h"

#include "Base/Files.h"
#include "ClipboardRecords/ClipboardStorageError.h"
#include "Database/DatabaseConnection.h"
#include "DravlinStorage/Clipboard/ClipboardStorageTesting.h"

#include <QDirIterator>

#include <sys/stat.h>

#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class ClipboardStorageTests : public ClipboardStorageTesting { };

TEST_F(ClipboardStorageTests, givesBackWhatWasCopied)
{
    const ClipboardRichTextRepresentation rtf{ClipboardRichTextKind::rtf, "{\\rtf1 a}"};
    const ClipboardRichTextRepresentation html{ClipboardRichTextKind::html, "<b>a</b>"};
    const ClipboardCopyBackBinaryRepresentation copiedRTF{u"public.rtf"_s, rtf.data};
    const ClipboardCopyBackBinaryRepresentation copiedHTML{u"public.html"_s, html.data};
    const Address url = *Address::parse(u"https://example.org/a%20b?q=ä"_s);
    const Address fileURL = *Address::parse(u"file:///home/a%20b"_s);
    const QString marked = u"\uFEFFa\0b"_s; // neither character may get lost
    const std::optional<QString> none;
    using Kind = StoredClipboardContentKind;

    struct Case {
        ClipboardCapturedContent captured;
        Kind kind;
        std::optional<QString> text;
        std::optional<QString> utType;
        qint64 byteSize;
        QString roles;
        std::optional<ClipboardCopyBackContent> copiedBack;
    };
    const QList<Case> cases = {
        {ClipboardTextContent{u" ä\r\n"_s, {rtf, html}}, Kind::text, u" ä\r\n"_s, u"public.utf8-plain-text"_s,
            5 + 9 + 8, u"\"rtf\",\"html\""_s, ClipboardCopyBackText{u" ä\r\n"_s, {copiedRTF, copiedHTML}}},
        {ClipboardTextContent{u"plain"_s, {}}, Kind::text, u"plain"_s, u"public.utf8-plain-text"_s, 5, u""_s,
            ClipboardCopyBackText{u"plain"_s, {}}},
        {ClipboardTextContent{marked, {}}, Kind::text, marked, u"public.utf8-plain-text"_s, 6, u""_s,
            ClipboardCopyBackText{marked, {}}},
        {ClipboardURLContent{url}, Kind::url, url.text(), u"public.url"_s, 30, u""_s, ClipboardCopyBackURL{url}},
        {ClipboardFileURLContent{fileURL}, Kind::fileURL, fileURL.text(), u"public.file-url"_s, 18, u""_s,
            ClipboardCopyBackFileURL{fileURL}},
        {ClipboardImageContent{ClipboardImageFormat::heic, "image"}, Kind::image, none, u"public.heic"_s, 5,
            u"\"primary\""_s, ClipboardCopyBackImage{{u"public.heic"_s, "image"}}},
        {ClipboardColorContent{1, 2, 3, 4}, Kind::color, u"#01020304"_s, u"com.dravlin.color-rgba8"_s, 4, u""_s,
            ClipboardCopyBackColorHex{u"#01020304"_s}},
        {ClipboardRichTextContent{{html}}, Kind::richText, none, u"public.html"_s, 8, u"\"html\""_s,
            ClipboardCopyBackRichText{{copiedHTML}}},
        {ClipboardRichTextContent{}, Kind::richText, none, none, 0, u""_s, std::nullopt},
    };

    ClipboardCaptureEvent captured = event({});
    captured.changeCount = 42;
    captured.sourceApplication = ClipboardSourceApplication(u"org.example.Editor"_s, std::nullopt);
    for (const Case& expected : cases)
        captured.contents.append(expected.captured);
    const ClipboardPersistResult result = storage.persist(captured);
    ASSERT_EQ(result.insertedItemIDs.size(), cases.size());
    EXPECT_EQ(result.attachmentIDs.size(), 3) << "the two HTML texts are one file";

    for (qsizetype index = 0; index < cases.size(); ++index) {
        SCOPED_TRACE(index);
        const Case& expected = cases[index];
        const QString id = result.insertedItemIDs[index];
        const StoredClipboardItem item = storage.item(id).value();
        EXPECT_EQ(item.contentKind, expected.kind);
        EXPECT_EQ(item.normalizedText, expected.text);
        EXPECT_EQ(item.utType, expected.utType);
        EXPECT_EQ(item.byteSize, expected.byteSize);
        EXPECT_EQ(item.sourceBundleID, u"org.example.Editor"_s);
        EXPECT_EQ(item.createdAt, noon);
        EXPECT_EQ(item.metadataJSON,
            u"{\"attachmentRoles\":[%1],\"captureChangeCount\":42,\"captureContentIndex\":%2,"
            "\"fingerprintVersion\":\"normalized-sha256-v2\",\"schemaVersion\":2}"_s.arg(expected.roles)
                .arg(index));

        if (expected.copiedBack) {
            EXPECT_EQ(storage.copyBackPayload(id), (ClipboardCopyBackPayload{id, *expected.copiedBack}));
        } else {
            EXPECT_EQ(errorOf<ClipboardStorageError>([&] { storage.copyBackPayload(id); }),
                ClipboardStorageError::copyBackPayloadUnavailable);
        }
        const auto plainText = storage.plainTextCopyBackPayload(id);
        EXPECT_EQ(plainText.has_value(), expected.text.has_value());
        if (plainText) {
            const QString text = expected.kind == Kind::fileURL ? pathOrAddress(fileURL) : *expected.text;
            EXPECT_EQ(plainText->content, ClipboardCopyBackContent(ClipboardCopyBackText{text, {}}));
        }
    }

    const QString imageID = result.insertedItemIDs[5];
    storage.updateOCREnrichment(imageID, ClipboardEnrichmentState::ocrComplete, u"seen"_s);
    EXPECT_EQ(storage.plainTextCopyBackPayload(imageID),
        (ClipboardCopyBackPayload{imageID, ClipboardCopyBackText{u"seen"_s, {}}}));
    EXPECT_EQ(storage.copyBackPayload(u"unknown"_s), std::nullopt);
    EXPECT_EQ(storage.plainTextCopyBackPayload(u"unknown"_s), std::nullopt);
}

TEST_F(ClipboardStorageTests, countsWhatWasCopiedBefore)
{
    const ClipboardTextContent one{u"one"_s, {}};
    const ClipboardTextContent two{u"two"_s, {}};
    const ClipboardPersistResult first = storage.persist(event({one, one}));
    ASSERT_EQ(first.insertedItemIDs.size(), 1);
    const QString id = first.insertedItemIDs.first();
    EXPECT_EQ(first.deduplicatedItemIDs, QStringList{id});

    const ClipboardPersistResult second = storage.persist(event({one, two, one}, noon - std::chrono::hours(1)));
    EXPECT_EQ(second.insertedItemIDs.size(), 1);
    EXPECT_EQ(second.deduplicatedItemIDs, (QStringList{id, id}));
    EXPECT_EQ(storage.item(id)->captureCount, 4);
    EXPECT_EQ(storage.item(id)->lastCapturedAt, noon);
    EXPECT_EQ(storage.persist(event({})), ClipboardPersistResult());
}

TEST_F(ClipboardStorageTests, keepsOneRowOfWhatIsPastedAsPlainText)
{
    const ClipboardTextContent formatted{u"one"_s, {{ClipboardRichTextKind::html, "<b>one</b>"}}};
    const ClipboardTextContent plain{u"one"_s, {}};
    const QString id = storage.persist(event({formatted})).insertedItemIDs.value(0);
    for (int times = 0; times < 2; ++times) {
        storage.plainTextCopyBackPayload(id);
        EXPECT_EQ(storage.persist(event({plain})).deduplicatedItemIDs, QStringList{id});
    }
    EXPECT_EQ(storage.persist(event({plain})).insertedItemIDs.size(), 1) << "this one comes from elsewhere";

    const QString image = persistImage("image");
    storage.updateOCREnrichment(image, ClipboardEnrichmentState::ocrComplete, u"seen"_s);
    storage.plainTextCopyBackPayload(image);
    EXPECT_EQ(storage.persist(event({ClipboardTextContent{u"seen"_s, {}}})).insertedItemIDs.size(), 1)
        << "the picture's row pastes the picture";
}

// It may have been the number of an issue.
TEST_F(ClipboardStorageTests, givesAColourBackAsItWasLastSpelled)
{
    const ClipboardColorContent color{0x11, 0x22, 0x33, 0x44};
    const auto spelled = [color](const QString& spelling) {
        ClipboardColorContent copied = color;
        copied.spelling = spelling;
        return copied;
    };
    const std::pair<ClipboardColorContent, QString> copies[] = {
        {spelled(u"#11223344"_s), u"#11223344"_s}, {spelled(u"#1234"_s), u"#1234"_s},
        {color, u"#1234"_s}, // from a program that has no text for it
    };
    for (const auto& [copied, spelling] : copies) {
        storage.persist(event({copied}));
        const QList<StoredClipboardItem> found = storage.search({.text = spelling});
        ASSERT_EQ(found.size(), 1);
        const QString& id = found.first().id;
        EXPECT_EQ(found.first().normalizedText, u"#11223344"_s);
        EXPECT_EQ(found.first().readableText(), spelling);
        const auto copiedBack = std::get<ClipboardCopyBackColorHex>(storage.copyBackPayload(id)->content);
        EXPECT_EQ(copiedBack.text, u"#11223344"_s);
        EXPECT_EQ(copiedBack.spelling, spelling);
        EXPECT_EQ(storage.plainTextCopyBackPayload(id)->content,
            ClipboardCopyBackContent(ClipboardCopyBackText{spelling, {}}));
    }
    storage.rebuildSearchIndex();
    EXPECT_EQ(storage.search({.text = u"#1234"_s}).size(), 1);
}

TEST_F(ClipboardStorageTests, remembersUseAndRecognition)
{
    const QString older = persistImage("older");
    const QString text =
        storage.persist(event({ClipboardTextContent{u"text"_s, {}}}, noon + 1s)).insertedItemIDs.first();
    EXPECT_TRUE(storage.markUsed(older, noon + 2s));
    EXPECT_TRUE(storage.markUsed(older, noon + 3s));
    EXPECT_EQ(storage.item(older)->useCount, 2);
    EXPECT_EQ(storage.item(older)->lastUsedAt, noon + 3s);
    EXPECT_EQ(storage.search({}).first().id, text) << "use doesn't move an item";
    EXPECT_TRUE(storage.setFavorite(older, true));
    EXPECT_TRUE(storage.setFavorite(older, true));
    EXPECT_EQ(storage.search({}).first().id, older);
    EXPECT_FALSE(storage.markUsed(u"unknown"_s, noon) || storage.setPinned(u"unknown"_s, true));

    const auto update = [&](const QString& id, ClipboardEnrichmentState state, const std::optional<QString>& seen) {
        return storage.updateOCREnrichment(id, state, seen);
    };
    ASSERT_EQ(storage.itemsNeedingOCREnrichment(0).size(), 1) << "at least one is asked for";
    EXPECT_FALSE(update(text, ClipboardEnrichmentState::ocrComplete, u"seen"_s));
    EXPECT_TRUE(update(older, ClipboardEnrichmentState::ocrProcessing, std::nullopt));
    EXPECT_EQ(storage.itemsNeedingOCREnrichment(10).size(), 1);
    EXPECT_TRUE(update(older, ClipboardEnrichmentState::ocrComplete, u"seen"_s));
    EXPECT_TRUE(update(older, ClipboardEnrichmentState::ocrNoText, std::nullopt));
    EXPECT_TRUE(storage.itemsNeedingOCREnrichment(10).isEmpty());
    EXPECT_TRUE(storage.search({.text = u"seen"_s}).isEmpty());
}

TEST_F(ClipboardStorageTests, letsNobodyElseRead)
{
    const mode_t before = umask(0);
    persistImage("image");
    storage.persist(event({ClipboardTextContent{u"text"_s, {}}}));
    storage.createBackup(noon);
    umask(before);

    QDirIterator entries(
        storage.paths().root, QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot, QDirIterator::Subdirectories);
    while (entries.hasNext()) {
        struct stat status;
        ASSERT_EQ(stat(entries.next().toUtf8().constData(), &status), 0);
        EXPECT_EQ(status.st_mode & 0777, entries.fileInfo().isDir() ? 0700u : 0600u)
            << entries.filePath().toStdString();
    }
}

TEST_F(ClipboardStorageTests, deletesAFileWithTheLastItemThatShowsIt)
{
    const ClipboardRichTextRepresentation html{ClipboardRichTextKind::html, "<b>a</b>"};
    const QStringList ids = storage
                                .persist(event({ClipboardTextContent{u"a"_s, {html}}, ClipboardRichTextContent{{html}},
                                    ClipboardImageContent{ClipboardImageFormat::png, "stuck"}}))
                                .insertedItemIDs;
    QStringList paths;
    for (const AttachmentHealthRecord& record : storage.verifyAttachments())
        paths.append(record.attachment.relativePath);
    const QString htmlPath = paths.filter(u".html"_s).value(0);
    const QString imagePath = paths.filter(u".png"_s).value(0);

    EXPECT_EQ(storage.deleteItem(ids[0]), ClipboardHistoryMutationResult(1, {}, {}));
    EXPECT_TRUE(storage.copyBackPayload(ids[1]));
    EXPECT_EQ(storage.deleteItem(ids[1]), ClipboardHistoryMutationResult(1, {htmlPath}, {}));
    EXPECT_EQ(storage.deleteItem(ids[1]), ClipboardHistoryMutationResult(0, {}, {}));
    EXPECT_FALSE(QFile::exists(filePath(htmlPath)));

    // A file that can't be removed, since a folder stands in its place.
    QFile::remove(filePath(imagePath));
    Files::createFolder(filePath(imagePath));
    Files::write(filePath(imagePath + u"/inner"_s), "x");
    EXPECT_EQ(storage.clearHistory(ClipboardDeleteCriteria::all()), ClipboardHistoryMutationResult(1, {}, {imagePath}));
    EXPECT_EQ(storage.cleanupOrphanFiles(), OrphanCleanupResult({imagePath + u"/inner"_s}));
    EXPECT_EQ(storage.cleanupOrphanFiles(), OrphanCleanupResult({}));
}

TEST_F(ClipboardStorageTests, mendsADamagedFileWhenItIsCopiedAgain)
{
    const QString id = persistImage("image");
    const QString relativePath = storage.verifyAttachments().first().attachment.relativePath;
    const auto expectMendedBy = [&](auto damage) {
        damage();
        EXPECT_EQ(errorOf<AttachmentStoreError>([&] { storage.copyBackPayload(id); }),
            AttachmentStoreError::existingAttachmentCorrupt);
        EXPECT_EQ(errorOf<ClipboardStorageError>([&] { storage.createBackup(noon); }),
            ClipboardStorageError::backupAttachmentUnavailable);
        persistImage("image");
        EXPECT_TRUE(storage.copyBackPayload(id));
    };
    expectMendedBy([&] { Files::write(filePath(relativePath), "imagE"); });
    expectMendedBy([&] { QFile::remove(filePath(relativePath)); });

    // What a power cut leaves behind before there is a row.
    storage.deleteItem(id);
    Files::write(filePath(relativePath), "");
    EXPECT_TRUE(storage.copyBackPayload(persistImage("image")));
}

TEST_F(ClipboardStorageTests, backsUpAWholeHistory)
{
    const QString id = persistImage("image");
    Files::write(filePath(u"orphan"_s), "x");
    const ClipboardStorageBackup backup = storage.createBackup(noon);
    EXPECT_NE(storage.createBackup(noon), backup);
    EXPECT_TRUE(backup.root.startsWith(storage.paths().backups + u"/clipboard-2026-01-02T12-00-00Z-"_s));
    EXPECT_EQ(Json::decode<ClipboardStorageBackupManifest>(Files::read(backup.manifest, 1000)),
        (ClipboardStorageBackupManifest{1, SQLiteClipboardRepository::schemaVersion, noon, 1}));

    const auto before = storage.copyBackPayload(id);
    storage.clearHistory(ClipboardDeleteCriteria::all());
    ClipboardStoragePaths restored(backup.root);
    restored.database = backup.database;
    const ClipboardStorage copy(restored);
    EXPECT_EQ(copy.copyBackPayload(id), before);
    EXPECT_TRUE(copy.health().isHealthy());
    EXPECT_EQ(AttachmentStore(backup.attachments).allStoredRelativePaths().size(), 1) << "an orphan stays behind";
}

// Whoever looks something up never waits for a save, a deletion or a backup, however long these take.
TEST_F(ClipboardStorageTests, answersWhileFilesChange)
{
    const QString id = persistImage("image");
    {
        DatabaseConnection other(storage.paths().database);
        const DatabaseTransaction saving(other, DatabaseTransaction::Kind::write);
        EXPECT_EQ(storage.search({}).size(), 1);
        EXPECT_EQ(ClipboardStorage(storage.paths()).search({}).size(), 1);
    }
    const Descriptor changing = Files::lockFolder(storage.paths().root);
    EXPECT_TRUE(storage.copyBackPayload(id));
    EXPECT_TRUE(storage.markUsed(id, noon));
    EXPECT_TRUE(storage.setPinned(id, true));
    EXPECT_EQ(storage.verifyAttachments().size(), 1);
}

// Several processes behave as these threads do: each has the history open for itself.
TEST_F(ClipboardStorageTests, canBeOpenSeveralTimes)
{
    constexpr int rounds = 25;
    std::atomic<int> insertedItemCount = 0;
    const auto persistAll = [&] {
        ClipboardStorage own(storage.paths());
        for (int round = 0; round < rounds; ++round) {
            const ClipboardImageContent image{ClipboardImageFormat::png, QByteArray::number(round)};
            insertedItemCount += int(own.persist(event({image})).insertedItemIDs.size());
        }
    };
    const auto cleanUp = [&](std::stop_token stop) {
        ClipboardStorage own(storage.paths());
        while (!stop.stop_requested())
            EXPECT_EQ(own.cleanupOrphanFiles(), OrphanCleanupResult({}));
    };
    {
        const std::jthread cleaner(cleanUp);
        const std::jthread first(persistAll);
        const std::jthread second(persistAll);
    }
    EXPECT_EQ(insertedItemCount, rounds);
    EXPECT_EQ(storage.search({}).size(), rounds);
    for (const AttachmentHealthRecord& record : storage.verifyAttachments())
        EXPECT_EQ(record.integrity, AttachmentIntegrity(AttachmentAvailable()));
}

TEST_F(ClipboardStorageTests, givesAnItemWholeOrNotAtAll)
{
    const ClipboardRichTextRepresentation html{ClipboardRichTextKind::html, QByteArray(100'000, 'x')};
    QList<ClipboardCapturedContent> contents;
    for (int index = 0; index < 30; ++index)
        contents.append(ClipboardTextContent{
            QString::number(index), {html, {ClipboardRichTextKind::rtf, QByteArray::number(index)}}});
    const QStringList ids = storage.persist(event(contents)).insertedItemIDs;

    const std::jthread deleting([&] {
        for (const QString& id : ids)
            storage.deleteItem(id);
    });
    for (const QString& id : ids) {
        while (const auto payload = storage.copyBackPayload(id))
            ASSERT_EQ(std::get<ClipboardCopyBackText>(payload->content).richText.size(), 2);
        for (const AttachmentHealthRecord& record : storage.verifyAttachments())
            ASSERT_EQ(record.integrity, AttachmentIntegrity(AttachmentAvailable()));
    }
}
