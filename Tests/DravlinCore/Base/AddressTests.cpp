#include "Base/Address.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(AddressTests, answersForItsComponentsAndKeepsItsText)
{
    struct Case {
        QString text;
        AddressComponents components;
    };
    const std::optional<QString> none;
    const Case cases[] = {
        {u"HTTPS://user:pass%3A@Example.ORG:8443/a%20b/;c?q=1&r=a/b?#top"_s,
            {u"HTTPS"_s, u"user"_s, u"pass%3A"_s, u"Example.ORG"_s, 8443, u"/a%20b/;c"_s, u"q=1&r=a/b?"_s, u"top"_s}},
        {u"https://example.org"_s, {u"https"_s, none, none, u"example.org"_s, {}, u""_s, none, none}},
        {u"https://@example.org/?#"_s, {u"https"_s, u""_s, none, u"example.org"_s, {}, u"/"_s, u""_s, u""_s}},
        {u"http://[::1]:80/"_s, {u"http"_s, none, none, u"[::1]"_s, 80, u"/"_s, none, none}},
        {u"file:///home/ada/Größe.txt"_s, {u"file"_s, none, none, u""_s, {}, u"/home/ada/Größe.txt"_s, none, none}},
        {u"mailto:ada@example.org"_s, {u"mailto"_s, none, none, none, {}, u"ada@example.org"_s, none, none}},
        {u"search?q={{query}}"_s, {none, none, none, none, {}, u"search"_s, u"q={{query}}"_s, none}},
    };
    for (const auto& [text, components] : cases) {
        const auto address = Address::parse(text);
        ASSERT_TRUE(address) << text.toStdString();
        EXPECT_EQ(address->text(), text);
        EXPECT_EQ(address->components(), components) << address->components().text().toStdString();
        EXPECT_EQ(address->components().text(), text);
    }
}

TEST(AddressTests, keepsThePathApartFromTheHost)
{
    AddressComponents components = Address::parse(u"https://example.org"_s)->components();
    components.path = u".bad.example/"_s;
    EXPECT_EQ(components.text(), u"https://example.org/.bad.example/"_s);
}

TEST(AddressTests, namesFilesByTheirPath)
{
    const std::pair<QString, QString> cases[] = {
        {u"file:///tmp/a%20b%23%25.txt"_s, u"/tmp/a b#%.txt"_s},
        {u"file:///tmp/%FF"_s, u"file:///tmp/%FF"_s}, // no text would name it
        {u"file://server/a%20b"_s, u"file://server/a%20b"_s},
        {u"https://example.org/a%20b"_s, u"https://example.org/a%20b"_s},
    };
    for (const auto& [address, name] : cases)
        EXPECT_EQ(pathOrAddress(Address::parse(address).value()), name);
}

// A shell would run the second line of such a name.
TEST(AddressTests, pastesNoControlCharacterOfAFileName)
{
    const std::pair<QString, QString> cases[] = {
        {u"file:///tmp/a%20b"_s, u"/tmp/a b"_s},
        {u"file:///tmp/a%0Areboot%0A"_s, u"file:///tmp/a%0Areboot%0A"_s},
        {u"file:///tmp/a%1B%5B201~"_s, u"file:///tmp/a%1B%5B201~"_s},
        {u"file:///tmp/a%C2%85b"_s, u"file:///tmp/a%C2%85b"_s},
    };
    for (const auto& [address, pasted] : cases)
        EXPECT_EQ(pastedPathOrAddress(Address::parse(address).value()), pasted);
}

TEST(AddressTests, refusesWhatProgramsReadDifferently)
{
    const QString refused[] = {u""_s, u"two words"_s, u"https://example.org/\n"_s,
        u"https://good.example\\@bad.example/"_s, u"https://a@b@example.org/"_s, u"https://example.org:70000/"_s,
        u"https://example.org:x/"_s, u"https://[::1/"_s, u"https://example.org/100%"_s, u"https://example.org/%zz"_s,
        u"https://exa\u202Emple.org/"_s, u"1st:thing"_s};
    for (const QString& text : refused)
        EXPECT_FALSE(Address::parse(text)) << text.toStdString();
}
