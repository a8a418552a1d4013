#include "Workspace/WorkspaceDocument.h"

#include "Support/Testing.h"

#include <limits>

using namespace Qt::StringLiterals;

namespace {

const QByteArray storedDocument =
    R"({"formatVersion":2,"notes":[{"body":"Größe 10/20 “cm”","createdAt":"2025-01-31T09:30:00Z","favorite":true,)"
    R"("id":"n1","tags":[],"title":" Desk ","updatedAt":"2025-02-01T00:00:00Z"}],)"
    R"("preferences":{"accent":"purple","alwaysShowClipboardFavorites":false,)"
    R"("clipboardFavoriteOrdering":"prioritized","confirmDestructiveActions":false,)"
    R"("hideLauncherWhenOpeningToolWindows":false,"launcherOpacity":0.8,"resultDensity":"compact",)"
    R"("showResultTypeBadges":false,"theme":"dark"},"updatedAt":"2025-02-01T00:00:00Z"})";

double opacityAfterReading(const QByteArray& opacity)
{
    return Json::decode<WorkspacePreferences>("{\"launcherOpacity\":" + opacity + "}").launcherOpacity;
}

}

TEST(WorkspaceDocumentTests, isWrittenAsItWasRead)
{
    const auto document = Json::decode<WorkspaceDocument>(storedDocument);
    EXPECT_EQ(document.formatVersion, 2) << "stores decide which versions they take";
    EXPECT_EQ(document.notes.first().title, u" Desk "_s);
    EXPECT_EQ(Json::encode(document), storedDocument);
}

TEST(WorkspaceDocumentTests, fillsInMissingPreferencesAlone)
{
    EXPECT_EQ(Json::decode<WorkspacePreferences>("{}"), WorkspacePreferences());
    EXPECT_EQ(Json::decode<WorkspacePreferences>(R"({"theme":null,"launcherOpacity":null})"), WorkspacePreferences());

    const std::pair<QByteArray, QByteArray> spoiled[] = {{R"("purple")", R"("Purple")"}, {R"("dark")", R"("sepia")"},
        {"0.8", "true"}, {R"("tags":[],)", ""}, {R"("favorite":true)", R"("favorite":null)"}};
    for (const auto& [good, bad] : spoiled) {
        const QByteArray document = QByteArray(storedDocument).replace(good, bad);
        EXPECT_THROW(Json::decode<WorkspaceDocument>(document), Error<JsonError>) << document.toStdString();
    }
}

TEST(WorkspaceDocumentTests, keepsTheLauncherVisible)
{
    constexpr double infinity = std::numeric_limits<double>::infinity();
    const std::pair<double, double> cases[] = {{0.1, 0.72}, {0.72, 0.72}, {0.8, 0.8}, {1, 1}, {1.5, 1},
        {infinity, 0.96}, {-infinity, 0.96}, {std::numeric_limits<double>::quiet_NaN(), 0.96}};
    for (const auto& [given, kept] : cases)
        EXPECT_EQ(WorkspacePreferences{.launcherOpacity = given}.launcherOpacity, kept) << given;

    EXPECT_EQ(opacityAfterReading("0.5"), 0.72);
    EXPECT_EQ(opacityAfterReading("1.5"), 1.0);
}
