#include "Diagnostics/FoundationDiagnostics.h"
#include "Diagnostics/PersonalStableDiagnosticReport.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(DiagnosticsTests, reportsReadBackWhatTheyWrite)
{
    const FoundationHealthReport health = FoundationDiagnostics::healthReport(58);
    const QByteArray json = Json::encode(health);
    EXPECT_EQ(json,
        R"({"commandCount":58,"networkRequiredForCore":false,"persistentStoreInitialized":false,)"
        R"("schemaVersion":1,"telemetryEnabledByDefault":false})"_ba);
    EXPECT_EQ(Json::decode<FoundationHealthReport>(json), health);

    const PersonalStableDiagnosticReport personal = {1, 2, 3, 4, 5, 6, 7, 8, 9, false, true, true};
    Json::Value value = Json::write(personal);
    EXPECT_EQ(Json::read<PersonalStableDiagnosticReport>(value), personal);
    std::get<Json::Object>(value.content).remove(u"containsClipboardPayload"_s);
    EXPECT_EQ(errorOf<JsonError>([&] { Json::read<PersonalStableDiagnosticReport>(value); }), JsonError::missingKey);
}
