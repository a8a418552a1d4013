#include "Workspace/DravlinUserDataArchivePayload.h"

#include "Support/Testing.h"

#include <QLocale>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

const QByteArray exported =
    R"({"productivity":{"formatVersion":1,"quicklinks":[{"aliases":[],"createdAt":"2025-01-31T09:30:59Z",)"
    R"("favorite":false,"id":"q","tags":[],"target":"https://example.org/a?b={{query}}","targetKind":"url",)"
    R"("title":"Größe","updatedAt":"2025-01-31T09:30:59Z"}],"snippets":[],"updatedAt":"2025-01-31T09:30:59Z"},)"
    R"("windowLayouts":{"formatVersion":1,"layouts":[{"aliases":[],"createdAt":"2025-01-31T09:30:59Z",)"
    R"("displayPreference":{"current":{}},"favorite":false,"id":"l","name":"Third","normalizedRect":)"
    R"({"height":1,"width":0.3333333333333333,"x":0.1,"y":0},"tags":[],"updatedAt":"2025-01-31T09:30:59Z"}],)"
    R"("updatedAt":"2025-01-31T09:30:59Z"},)"
    R"("workspace":{"formatVersion":1,"notes":[{"body":"1/2\n\"😀\"","createdAt":"2025-01-31T09:30:59Z",)"
    R"("favorite":true,"id":"n","tags":["a"],"title":"Note","updatedAt":"2025-01-31T09:30:59Z"}],"preferences":)"
    R"({"accent":"system","alwaysShowClipboardFavorites":true,"clipboardFavoriteOrdering":"chronological",)"
    R"("confirmDestructiveActions":true,"hideLauncherWhenOpeningToolWindows":true,"launcherOpacity":0.8,)"
    R"("resultDensity":"comfortable","showResultTypeBadges":true,"theme":"dark"},"updatedAt":"2025-01-31T09:30:59Z"}})";

DravlinUserDataArchivePayload payload()
{
    const Date now = std::chrono::sys_days(2025y / 1 / 31) + 9h + 30min + 59s + 999ms;
    const Quicklink link = {u"q"_s, u"Größe"_s, QuicklinkTargetKind::url, u"https://example.org/a?b={{query}}"_s, {},
        {}, std::nullopt, false, now, now};
    const SavedWindowLayout layout = {
        u"l"_s, u"Third"_s, {0.1, 0, 1.0 / 3, 1}, DisplayRole::current, {}, {}, false, now, now};
    const LocalNote note = {u"n"_s, u"Note"_s, u"1/2\n\"😀\""_s, {u"a"_s}, true, now, now};
    const WorkspacePreferences preferences = {.theme = DravlinThemePreference::dark, .launcherOpacity = 0.8};
    return {{1, {note}, preferences, now}, {1, {link}, {}, now}, {1, {layout}, now}};
}

}

// The archive's checksum stands on these bytes, on this machine and any other.
TEST(DravlinUserDataArchivePayloadTests, givesTheSameBytesEverywhere)
{
    const QLocale before;
    QLocale::setDefault(QLocale::German);
    EXPECT_EQ(Json::encode(payload()), exported);
    EXPECT_EQ(Json::encode(Json::decode<DravlinUserDataArchivePayload>(exported)), exported);
    QLocale::setDefault(before);
}

TEST(DravlinUserDataArchivePayloadTests, needsAllThreeDocuments)
{
    for (const QString& key : {u"workspace"_s, u"productivity"_s, u"windowLayouts"_s}) {
        auto object = Json::parse(exported).as<Json::Object>();
        object.remove(key);
        EXPECT_EQ(
            errorOf<JsonError>([&] { Json::read<DravlinUserDataArchivePayload>({object}); }), JsonError::missingKey);
    }
}

TEST(DravlinUserDataArchivePayloadTests, previewsWhatItHolds)
{
    DravlinUserDataArchivePayload archived = payload();
    archived.workspace.notes.append(LocalNote());
    archived.workspace.notes.append(LocalNote());
    archived.productivity.snippets.fill(Snippet(), 4);
    archived.windowLayouts.layouts.append(SavedWindowLayout());
    const DravlinUserDataImportPreview preview(archived);
    EXPECT_EQ(preview.noteCount, 3);
    EXPECT_EQ(preview.quicklinkCount, 1);
    EXPECT_EQ(preview.snippetCount, 4);
    EXPECT_EQ(preview.windowLayoutCount, 2);
    EXPECT_EQ(preview.theme, DravlinThemePreference::dark);
}
