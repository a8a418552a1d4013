#include "Recording/LastCopy.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(LastCopyTests, isTheFirstOfTheFilesThatWereCopiedTogether)
{
    const auto file = [](const QString& address) { return ClipboardFileURLContent{*Address::parse(address)}; };
    ClipboardCaptureEvent event;
    event.changeCount = 7;
    event.contents = {file(u"file:///one"_s), file(u"file:///two"_s), file(u"file:///three"_s)};
    LastCopy::remember(event, {{u"c"_s, u"10a"_s}, {u"9a"_s}, {}}); // as the list has them: by the number in front
    EXPECT_EQ(LastCopy::changeCountOf(u"9a"_s), 7);
    EXPECT_EQ(LastCopy::changeCountOf(u"9a"_s, LastCopy::Found::byItsText), std::nullopt);
    EXPECT_EQ(LastCopy::changeCountOf(u"10a"_s), std::nullopt);

    event.contents = {file(u"file:///one"_s)};
    LastCopy::remember(event, {{u"A"_s}, {}, {}});
    EXPECT_EQ(LastCopy::changeCountOf(u"A"_s, LastCopy::Found::byItsText), 7);

    event.contents = {file(u"file:///one"_s), ClipboardTextContent{u"One"_s, {}}};
    LastCopy::remember(event, {{u"A"_s, u"B"_s}, {}, {}});
    EXPECT_EQ(LastCopy::changeCountOf(u"A"_s), std::nullopt);
}
