#include "Archives/DravlinUserDataArchiveCoordinator.h"

#include "Base/SHA256.h"
#include "DravlinStorage/Documents/DocumentTesting.h"
#include "Support/FullDisk.h"

namespace {

// As another program may write one: with its own order of keys, escapes and forms of numbers, and a key that we don't
// know. The checksum wasn't worked out by Dravlin either.
const QByteArray foreignChecksum = "5575918876957d152cf88dd2333a30fad65f58d5885e8a317bdf3dcce7dcbad0";
const QByteArray foreign = R"({
    "payloadSHA256" : ")"
    + foreignChecksum + R"(",
    "payload" : {
        "workspace" : {"updatedAt": "2025-01-31T09:30:00Z", "formatVersion": 1,
            "preferences": {"theme": "dark", "accent": "system", "resultDensity": "compact", "launcherOpacity": 9.6E-1,
                "showResultTypeBadges": true, "confirmDestructiveActions": true, "alwaysShowClipboardFavorites": true,
                "hideLauncherWhenOpeningToolWindows": true, "clipboardFavoriteOrdering": "chronological"},
            "notes": [{"id": "n", "title": "Gr\u00f6\u00DFe", "body": "1\/2\u000a\ud83d\ude00", "tags": [ ],
                "favorite": true, "updatedAt": "2025-01-31T09:30:00Z", "createdAt": "2025-01-31T09:30:00Z"}]},
        "productivity" : {"updatedAt": "2025-01-31T09:30:00Z", "formatVersion": 1, "snippets": [],
            "quicklinks": [{"id": "q", "title": "Docs", "targetKind": "url", "hotkey": null, "favorite": false,
                "target": "https:\/\/example.org\/?q={{query}}", "tags": [], "aliases": [],
                "updatedAt": "2025-01-31T09:30:00Z", "createdAt": "2025-01-31T09:30:00Z"}]},
        "windowLayouts" : {"updatedAt": "2025-01-31T09:30:00Z", "formatVersion": 1,
            "layouts": [{"id": "l", "name": "Third", "displayPreference": {"main": { }}, "tags": [], "aliases": [],
                "normalizedRect": {"x": 0.10000000000000001, "y": 0.0, "width": 0.33333333333333331, "height": 1.0},
                "favorite": false, "updatedAt": "2025-01-31T09:30:00Z", "createdAt": "2025-01-31T09:30:00Z"}]}
    },
    "writer" : "another",
    "exportedAt" : "2025-01-31T09:31:00Z",
    "archiveFormatVersion" : 1
}
)";

}

class DravlinUserDataArchiveTests : public DocumentTesting {
protected:
    DravlinUserDataArchiveTests()
    {
        workspace->replaceDocument({1, {note(u"ours"_s)}, {.accent = DravlinAccentPreference::green}, {}});
        productivity->replaceDocument({1, {quicklink(u"ours"_s)}, {snippet(u"ours"_s)}, {}});
        layouts->replaceDocument({1, {layout(u"ours"_s)}, {}});
    }

    // The records and preferences, without the dates of the documents.
    static DravlinUserDataArchivePayload undated(DravlinUserDataArchivePayload payload)
    {
        payload.workspace.updatedAt = payload.productivity.updatedAt = payload.windowLayouts.updatedAt = {};
        return payload;
    }
    DravlinUserDataArchivePayload stored() const
    {
        const auto onDisk = undated({WorkspaceStore(workspacePaths).snapshot(),
            ProductivityStore(productivityPaths).snapshot(), WindowLayoutStore(layoutPaths).snapshot()});
        EXPECT_EQ(undated({workspace->snapshot(), productivity->snapshot(), layouts->snapshot()}), onDisk);
        return onDisk;
    }
    QByteArray allFiles() const
    {
        return contentsOf(workspacePaths.document) + contentsOf(productivityPaths.document)
            + contentsOf(layoutPaths.document);
    }

    DravlinUserDataArchiveCoordinator coordinator{workspace, productivity, layouts};
    const QString archive = path(u"archive.json"_s);
};

TEST_F(DravlinUserDataArchiveTests, importsWhatAnotherProgramWrote)
{
    Files::write(archive, foreign);
    const QByteArray before = allFiles();
    const DravlinUserDataImportPreview preview = coordinator.previewImport(archive);
    EXPECT_EQ(allFiles(), before);

    EXPECT_EQ(coordinator.importReplacingCurrentData(archive), preview);
    EXPECT_EQ(DravlinUserDataImportPreview(stored()), preview);
    EXPECT_EQ(stored(), undated(DravlinUserDataArchiveCodec::read(archive)));
    EXPECT_EQ(stored().workspace.notes.at(0).body, u"1/2\n😀"_s);
}

// Each new preference is missing in all archives from before, and unknown to whoever hasn't updated yet.
TEST_F(DravlinUserDataArchiveTests, importsWhatAnotherVersionWrote)
{
    const QByteArray badges = R"("showResultTypeBadges": true, )", seconds = R"("showSeconds": 5.0E-1, )";
    const struct {
        QByteArray preferences, checksum, part, damaged;
    } versions[] = {
        {"", "02ac110079ccf9e164c2231aac582be8361967665e1fb5e5b54b35d17dfe4879", "Third", "Thirc"},
        // of the numbers as they stand
        {"", "1c877dd1c836625614546ec007ff16aaf6a84c563c8014b2c7f85a2b05690a14", "Third", "Thirc"},
        {badges + seconds, "ee1a19d32c46cd1c10fff385043893e09839171731a2568fb4c35f2fa27bda4b", "5.0E-1", "6.0E-1"},
    };
    for (const auto& [preferences, checksum, part, damaged] : versions) {
        const QByteArray written = QByteArray(foreign).replace(badges, preferences).replace(foreignChecksum, checksum);
        Files::write(archive, written);
        EXPECT_EQ(coordinator.importReplacingCurrentData(archive).noteCount, 1);
        Files::write(archive, QByteArray(written).replace(part, damaged));
        EXPECT_EQ(failureOf([this] { coordinator.previewImport(archive); }), u"invalidChecksum"_s);
    }
}

TEST_F(DravlinUserDataArchiveTests, exportsWhatOthersHaveWrittenSince)
{
    WorkspaceStore(workspacePaths).upsertNote(note(u"synced"_s));
    coordinator.exportArchive(archive);
    EXPECT_EQ(idsOf(DravlinUserDataArchiveCodec::read(archive).workspace.notes), u"ours synced"_s);
}

TEST_F(DravlinUserDataArchiveTests, exportsWhatIsLeftInMemoryOfADamagedDocument)
{
    const QByteArray damaged = contentsOf(productivityPaths.document).chopped(9);
    Files::write(productivityPaths.document, damaged);
    coordinator.exportArchive(archive);
    EXPECT_EQ(idsOf(DravlinUserDataArchiveCodec::read(archive).productivity.snippets), u"ours"_s);

    workspace->upsertNote(note(u"later"_s));
    EXPECT_EQ(failureOf([this] { coordinator.importReplacingCurrentData(archive); }), u"importFailed"_s);
    EXPECT_EQ(idsOf(WorkspaceStore(workspacePaths).snapshot().notes), u"ours later"_s) << "all or nothing";
    EXPECT_EQ(contentsOf(productivityPaths.document), damaged);
}

TEST_F(DravlinUserDataArchiveTests, exportsWhatAnotherProgramCanCheck)
{
    coordinator.exportArchive(archive);
    const QByteArray contents = contentsOf(archive);
    EXPECT_TRUE(contents.startsWith(R"({"archiveFormatVersion":1,"exportedAt":")"));
    const qsizetype start = contents.indexOf(R"({"productivity":)"), end = contents.indexOf(R"(,"payloadSHA256")");
    EXPECT_EQ(contents.sliced(end),
        R"(,"payloadSHA256":")" + SHA256::hex(contents.sliced(start, end - start)).toLatin1() + R"("})");
    EXPECT_EQ(undated(DravlinUserDataArchiveCodec::read(archive)), stored());
}

TEST_F(DravlinUserDataArchiveTests, touchesNoFileForAnArchiveThatItRefuses)
{
    const auto changed = [](QByteArray text, const QByteArray& from, const QByteArray& to) {
        return text.replace(from, to);
    };
    const QByteArray tampered = changed(foreign, "Third", "Thirc");
    const QByteArray newer = changed(tampered, R"(Version" : 1)", R"(Version" : 2)");
    const QByteArray unsafe = changed(foreign, "https:", "data:");
    const Json::Value unsafePayload = Json::parse(unsafe).as<Json::Object>().value(u"payload"_s);
    const QString unsafeChecksum = SHA256::hex(Json::encode(Json::read<DravlinUserDataArchivePayload>(unsafePayload)));

    const std::pair<QByteArray, QString> cases[] = {
        {tampered, u"invalidChecksum"_s},
        {changed(foreign, foreignChecksum, foreignChecksum.toUpper()), u"invalidChecksum"_s},
        {newer, u"unsupportedFormatVersion(2)"_s},
        {changed(newer, "09:31:00Z", "09:31:00.5Z"), u"corruptArchive"_s},
        {unsafe, u"invalidChecksum"_s},
        {changed(unsafe, foreignChecksum, unsafeChecksum.toLatin1()), uR"(invalidQuicklink("q"))"_s},
        {foreign.leftJustified(33'554'433), u"archiveTooLarge"_s},
    };
    const QByteArray before = allFiles();
    const auto import = [this] { coordinator.importReplacingCurrentData(archive); };
    EXPECT_EQ(errorOf<FileError>(import), FileError::notFound);
    for (const auto& [contents, failure] : cases) {
        Files::write(archive, contents);
        EXPECT_EQ(failureOf(import), failure);
        EXPECT_EQ(allFiles(), before);
    }
}

TEST_F(DravlinUserDataArchiveTests, writesNoArchiveThatItWouldRefuse)
{
    Snippet large = snippet({});
    large.content = QString(250'000, u'a');
    const std::pair<DravlinUserDataArchivePayload, QString> cases[] = {
        {{{}, {}, {1, many(129, layout({})), {}}}, u"capacityExceeded"_s},
        {{{1, many(40, note({}, large.content)), {}, {}}, {1, {}, many(100, large), {}}, {}}, u"archiveTooLarge"_s},
    };
    for (const auto& [payload, failure] : cases) {
        EXPECT_EQ(failureOf([&] { DravlinUserDataArchiveCodec::write(payload, archive); }), failure);
        EXPECT_FALSE(QFile::exists(archive));
    }
}

TEST_F(DravlinUserDataArchiveTests, putsAllBackWhenOneDocumentFindsNoRoom)
{
    const WorkspaceDocument dark = {1, {}, {.theme = DravlinThemePreference::dark}, {}};
    const DravlinUserDataArchivePayload payloads[] = {
        {{1, many(100, note({})), {}, {}}, {}, {}},
        {dark, {1, many(100, quicklink({})), {}, {}}, {}},
        {dark, {}, {1, many(100, layout({})), {}}},
    };
    const DravlinUserDataArchivePayload before = stored();
    const auto import = [this] { coordinator.importReplacingCurrentData(archive); };
    for (const DravlinUserDataArchivePayload& payload : payloads) {
        DravlinUserDataArchiveCodec::write(payload, archive);
        EXPECT_EQ(withFullDisk(4000, [&] { return failureOf(import); }), u"importFailed"_s);
        EXPECT_EQ(stored(), before);
    }
}
