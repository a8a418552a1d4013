#include "Commands/CommandDescriptor.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(CommandDescriptorTests, readsBackWhatItWrites)
{
    const CommandDescriptor command = {{u"calendar.open"_s}, u"Calendar"_s, std::nullopt, u"calendar"_s, {u"agenda"_s},
        {}, {{u"open"_s, u"Open"_s, u"⌥⇧E"_s}, {u"run"_s, u"Run"_s, std::nullopt}},
        {CommandPermission::screenRecording, CommandPermission::calendar}, {{u"day"_s, u"Which day?"_s, true}}};
    const QByteArray json = Json::encode(command);
    EXPECT_EQ(json,
        R"({"actions":[{"id":"open","keyboardHint":"⌥⇧E","title":"Open"},{"id":"run","title":"Run"}],"aliases":[],)"
        R"("arguments":[{"isRequired":true,"name":"day","placeholder":"Which day?"}],"iconName":"calendar",)"
        R"("id":"calendar.open","keywords":["agenda"],"permissionRequirements":["calendar","screenRecording"],)"
        R"("title":"Calendar"})"_ba);
    EXPECT_EQ(Json::decode<CommandDescriptor>(json), command);
}

TEST(CommandDescriptorTests, refusesWhatIsMissingOrUnknown)
{
    const QByteArray json = R"({"id":"a","title":"A","subtitle":null,"iconName":"","keywords":[],"aliases":[],)"
                            R"("actions":[],"permissionRequirements":["calendar","calendar"],"arguments":[]})"_ba;
    const auto command = Json::decode<CommandDescriptor>(json);
    EXPECT_EQ(command.subtitle, std::nullopt);
    EXPECT_EQ(command.permissionRequirements, std::set{CommandPermission::calendar});

    const auto errorWith = [&](const char* part, const char* other) {
        return errorOf<JsonError>([&] { Json::decode<CommandDescriptor>(QByteArray(json).replace(part, other)); });
    };
    EXPECT_EQ(errorWith(R"(,"arguments":[])", ""), JsonError::missingKey);
    EXPECT_EQ(errorWith(R"("calendar"])", R"("Calendar"])"), JsonError::unknownValue);
}
