#include "Queries/InvocationArgument.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(InvocationArgumentTests, goesOnlyToTheCommandThatThePrefixNames)
{
    struct Case {
        QString typed, command;
        std::optional<QString> argument;
    };
    const QList<Case> cases = {
        {u"cal:  Dentist "_s, u"calendar.open"_s, u"Dentist"_s},
        {u"cal:  "_s, u"calendar.open"_s, {}},
        {u"calendar"_s, u"calendar.open"_s, {}},
        {u"cal: "_s + u"e\u0301"_s.repeated(600), u"calendar.open"_s, u"e\u0301"_s.repeated(512)},
        {u"contacts: "_s + u"€"_s.repeated(2000), u"contacts.open"_s, u"€"_s.repeated(1365)},
        {u"  TRANSLATE: Good day"_s, u"ai.translate"_s, u"Good day"_s},
        {u"translate: Good day"_s, u"ai.ask"_s, {}},
        {u"ask: why"_s, u"ai.ask"_s, u"why"_s},
        {u"ai: ask"_s, u"ai.ask"_s, {}},
        {u"screen-context: what"_s, u"ai.screen-context"_s, u"what"_s},
    };
    for (const auto& [typed, command, argument] : cases)
        EXPECT_EQ(invocationArgument(LauncherQueryRouter::route(typed), {command}), argument) << typed.toStdString();
}
