#include "Productivity/QuicklinkResolver.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;
using enum QuicklinkTargetKind;
using enum QuicklinkResolutionError;

namespace {

Quicklink quicklink(QuicklinkTargetKind kind, const QString& target)
{
    Quicklink made;
    made.targetKind = kind;
    made.target = target;
    return made;
}

}

TEST(QuicklinkResolverTests, fillsInTheArgument)
{
    struct Case {
        QuicklinkTargetKind kind;
        QString target;
        std::optional<QString> argument;
        QString opened;
    };
    const Case cases[] = {
        {url, u" https://example.org/?q={{query}}\n"_s, u"tabby cats"_s, u"https://example.org/?q=tabby%20cats"_s},
        {url, u"https://example.org/{{query}}?q={{argument}}"_s, u"a&b=c?d#e+f"_s,
            u"https://example.org/a%26b%3Dc%3Fd%23e%2Bf?q=a%26b%3Dc%3Fd%23e%2Bf"_s},
        {url, u"x:{{query}}"_s, u"100% café"_s, u"x:100%25%20caf%C3%A9"_s},
        {url, u"x:{{query}}"_s, u"!$'()*,-./:;@_~aZ9"_s, u"x:!$'()*,-./:;@_~aZ9"_s},
        {url, u"x:{{query}}"_s, u"\"<>[]\\^`{|}"_s, u"x:%22%3C%3E%5B%5D%5C%5E%60%7B%7C%7D"_s},
        {url, u"x:{{query}}"_s, u" "_s, u"x:%20"_s},
        {url, u"https://example.org/?q={{Query}}"_s, std::nullopt, u"https://example.org/?q={{Query}}"_s},
        {url, u"localhost:{{query}}/a"_s, u"3000"_s, u"http://localhost:3000/a"_s},
        {url, u"nas.local:5000"_s, std::nullopt, u"http://nas.local:5000"_s},
        {url, u"tel:112"_s, std::nullopt, u"tel:112"_s},
        {url, u"file:///etc/hosts"_s, u"ignored"_s, u"file:///etc/hosts"_s},
        {file, u" ~/Notes/{{argument}}.txt"_s, u"a b&%"_s, u"~/Notes/a b&%.txt"_s},
        {file, u"javascript:{{ query }}"_s, std::nullopt, u"javascript:{{ query }}"_s},
    };
    for (const auto& [kind, target, argument, opened] : cases) {
        const auto resolution = QuicklinkResolver::resolve(quicklink(kind, target), argument);
        EXPECT_EQ(kind == url ? std::get<Address>(resolution).text() : std::get<QString>(resolution), opened);
    }
}

TEST(QuicklinkResolverTests, refusesWhatCannotBeOpenedSafely)
{
    struct Case {
        QuicklinkTargetKind kind;
        QString target;
        std::optional<QString> argument;
        QuicklinkResolutionError error;
    };
    const Case cases[] = {
        {url, u" \n"_s, std::nullopt, emptyTarget},
        {file, u""_s, u"x"_s, emptyTarget},
        {url, u"search?q={{query}}"_s, std::nullopt, argumentRequired},
        {file, u"{{argument}}"_s, u""_s, argumentRequired},
        {url, u"search?q={{query}}"_s, u"x"_s, invalidURL},
        {url, u"https://example.org/%zz"_s, std::nullopt, invalidURL},
        {url, u"DATA:text/plain,hi"_s, std::nullopt, unsafeScheme},
        {url, u"{{query}}"_s, u"JavaScript:alert(1)"_s, unsafeScheme},
        {url, u"vbscript:x"_s, std::nullopt, unsafeScheme},
    };
    for (const auto& [kind, target, argument, error] : cases) {
        EXPECT_EQ(
            errorOf<QuicklinkResolutionError>([&] { QuicklinkResolver::resolve(quicklink(kind, target), argument); }),
            error)
            << target.toStdString();
    }
}
