#include "Calculator/DeveloperUtilityEngine.h"

#include "Support/Testing.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;
using enum DeveloperUtilityError;

namespace {

DeveloperUtilityResult run(const QString& input)
{
    return DeveloperUtilityEngine::run(input, *dateFromSeconds(86'400.9));
}

}

TEST(DeveloperUtilityEngineTests, answersEachCommand)
{
    const struct {
        QString input;
        DeveloperUtilityResult result;
    } cases[] = {
        {u" TIMESTAMP\n"_s, {u"Unix timestamp"_s, u"86400"_s, u"Seconds since 1970-01-01 UTC"_s}},
        {u"unix"_s, {u"Unix timestamp"_s, u"86400"_s, u"Seconds since 1970-01-01 UTC"_s}},
        {u"timestamp   86400.9"_s, {u"Timestamp → ISO 8601"_s, u"1970-01-02T00:00:00Z"_s, u"UTC"_s}},
        {u"timestamp -1.7e9"_s, {u"Timestamp → ISO 8601"_s, u"1916-02-18T01:46:40Z"_s, u"UTC"_s}},
        {u"Base64 Hello"_s, {u"Base64 encoded"_s, u"SGVsbG8="_s, u"UTF-8 → Base64"_s}},
        {u"base64 decodeX"_s, {u"Base64 encoded"_s, u"ZGVjb2RlWA=="_s, u"UTF-8 → Base64"_s}},
        {u"BASE64 Decode SGVsbG8="_s, {u"Base64 decoded"_s, u"Hello"_s, u"UTF-8"_s}},
        {u"url decode a+b%20c%C3%a9"_s, {u"URL decoded"_s, u"a+b cé"_s, u"Percent decoding"_s}},
        {u"url encode a b&c+d=é?#%~!$'()*,;:@/"_s,
            {u"URL encoded"_s, u"a%20b%26c%2Bd%3D%C3%A9%3F%23%25~!$'()*,;:@/"_s, u"Query-safe percent encoding"_s}},
        {u"json minify {\"b\": [1, 12345678901234567890.10], \"a\": \"x\\/y\"}"_s,
            {u"JSON minified"_s, u"{\"a\":\"x/y\",\"b\":[1,12345678901234567890.10]}"_s, u"Validated compact JSON"_s}},
        {u"json pretty {\"b\":1,\"a\":null}"_s,
            {u"JSON pretty"_s, u"{\n  \"a\": null,\n  \"b\": 1\n}"_s, u"Validated + sorted keys"_s}},
        {u"sha256 abc"_s,
            {u"SHA-256"_s, u"ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"_s, u"UTF-8 digest"_s}},
    };
    for (const auto& [input, result] : cases)
        EXPECT_EQ(run(input), result) << input.toStdString() << ": " << run(input).output.toStdString();

    const DeveloperUtilityResult uuid = run(u"UUID"_s);
    const QRegularExpression version4(u"^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$"_s);
    EXPECT_TRUE(version4.match(uuid.output).hasMatch()) << uuid.output.toStdString();
    EXPECT_NE(run(u"uuid"_s).output, uuid.output);
}

TEST(DeveloperUtilityEngineTests, refusesBadInput)
{
    const std::pair<QString, DeveloperUtilityError> cases[] = {
        {u" \n"_s, missingInput},
        {u"sha256 "_s, unsupportedCommand},
        {u"uuid x"_s, unsupportedCommand},
        {u"unix 5"_s, unsupportedCommand},
        {u"timestamp abc"_s, invalidTimestamp},
        {u"timestamp 5 6"_s, invalidTimestamp},
        {u"timestamp 1e300"_s, invalidTimestamp},
        {u"timestamp inf"_s, invalidTimestamp},
        {u"timestamp 1738315800000"_s, invalidTimestamp},
        {u"base64 decode   SGVsbG8="_s, invalidBase64},
        {u"base64 decode SGVs\nbG8="_s, invalidBase64},
        {u"base64 decode /w=="_s, invalidBase64},
        {u"url decode 100%"_s, invalidURLEncoding},
        {u"url decode %zz"_s, invalidURLEncoding},
        {u"url decode %FF"_s, invalidURLEncoding},
        {u"url encode "_s + QChar(0xD800), invalidURLEncoding},
        {u"json pretty nope"_s, invalidJSON},
        {u"json minify {\"a\":1,\"a\":2}"_s, invalidJSON},
        {u"json pretty "_s + QString(200'000, u'[') + QString(200'000, u']'), invalidJSON},
    };
    for (const auto& [input, error] : cases)
        EXPECT_EQ(errorOf<DeveloperUtilityError>([&] { run(input); }), error) << input.left(60).toStdString();
}

TEST(DeveloperUtilityEngineTests, keepsDeepJsonFromGrowingWithoutEnd)
{
    const QString deep = QString(511, u'[') + u"1,"_s.repeated(200'000) + u'1' + QString(511, u']');
    EXPECT_LT(run(u"json pretty "_s + deep).output.size(), 20'000'000);
    EXPECT_EQ(run(u"json minify "_s + deep).output, deep);
}

TEST(DeveloperUtilityEngineTests, limitsTheInputByItsBytes)
{
    const QString longest = u"base64 "_s + QString(255'996, u'é') + u'x'; // 512,000 bytes
    EXPECT_EQ(run(longest).output.size(), 682'660);
    EXPECT_EQ(run(longest + u' ').output.size(), 682'660);
    EXPECT_EQ(errorOf<DeveloperUtilityError>([&] { run(longest + u'x'); }), inputTooLarge);
    EXPECT_EQ(errorOf<DeveloperUtilityError>([] { run(QString(512'001, u'x')); }), inputTooLarge);
}
