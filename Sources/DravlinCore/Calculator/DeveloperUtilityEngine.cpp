#include "Calculator/DeveloperUtilityEngine.h"

#include "Base/Address.h"
#include "Base/Base64.h"
#include "Base/Numbers.h"
#include "Base/SHA256.h"
#include "Base/UUID.h"
#include "Text/CanonicalText.h"
#include "Text/Characters.h"
#include "Text/Utf8.h"
#include "Json/Json.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

QString newUuid(const QString&, Date) { return newLowerCaseUUID(); }

QString wholeSeconds(const QString&, Date now)
{
    return QString::number(std::chrono::duration_cast<std::chrono::seconds>(now.time_since_epoch()).count());
}

QString dateOfTimestamp(const QString& argument, Date)
{
    const auto seconds = Numbers::parseTyped(argument.trimmed().toUtf8());
    const auto text = seconds ? ISO8601::textOfSeconds(*seconds) : std::nullopt;
    if (!text)
        throw Error(DeveloperUtilityError::invalidTimestamp);
    return *text;
}

QString base64Decoded(const QString& argument, Date)
{
    const auto bytes = decodeBase64(argument.toUtf8());
    const auto text = bytes ? decodeUtf8(*bytes) : std::nullopt;
    if (!text)
        throw Error(DeveloperUtilityError::invalidBase64);
    return *text;
}

QString base64Encoded(const QString& argument, Date) { return QString::fromLatin1(argument.toUtf8().toBase64()); }

QString urlDecoded(const QString& argument, Date)
{
    static const QRegularExpression malformedEscape(u"%(?![0-9A-Fa-f]{2})"_s);
    const auto text = decodeUtf8(QByteArray::fromPercentEncoding(argument.toUtf8()));
    if (!text || argument.contains(malformedEscape))
        throw Error(DeveloperUtilityError::invalidURLEncoding);
    return *text;
}

QString urlEncoded(const QString& argument, Date)
{
    if (!argument.isValidUtf16())
        throw Error(DeveloperUtilityError::invalidURLEncoding);
    return percentEncodedQueryValue(argument);
}

// JSON that readers disagree about is refused like any other malformed text: a key given twice, an escaped half of a
// surrogate pair, nesting beyond what they take.
QString rewrittenJson(const QString& argument, Json::Layout layout)
{
    try {
        return QString::fromUtf8(Json::text(Json::parse(argument.toUtf8()), layout));
    } catch (const Error<JsonError>&) {
        throw Error(DeveloperUtilityError::invalidJSON);
    }
}

QString prettyJson(const QString& argument, Date) { return rewrittenJson(argument, Json::Layout::indented); }
QString minifiedJson(const QString& argument, Date) { return rewrittenJson(argument, Json::Layout::compact); }

QString sha256(const QString& argument, Date) { return SHA256::hex(argument.toUtf8()); }

struct Utility {
    QString command; // with a blank at its end, it takes what follows as its argument
    QString title;
    QString detail;
    QString (*output)(const QString& argument, Date now);

    bool answers(const QString& beginning) const
    {
        return command.endsWith(u' ') ? CanonicalText::startsWith(beginning, command) : beginning == command;
    }
};

}

DeveloperUtilityResult DeveloperUtilityEngine::run(const QString& input, Date now)
{
    // The first one that answers wins, so "base64 decode " stands before "base64 ".
    static const Utility utilities[] = {
        {u"uuid"_s, u"UUID"_s, u"Random UUID v4"_s, newUuid},
        {u"timestamp"_s, u"Unix timestamp"_s, u"Seconds since 1970-01-01 UTC"_s, wholeSeconds},
        {u"unix"_s, u"Unix timestamp"_s, u"Seconds since 1970-01-01 UTC"_s, wholeSeconds},
        {u"timestamp "_s, u"Timestamp → ISO 8601"_s, u"UTC"_s, dateOfTimestamp},
        {u"base64 decode "_s, u"Base64 decoded"_s, u"UTF-8"_s, base64Decoded},
        {u"base64 "_s, u"Base64 encoded"_s, u"UTF-8 → Base64"_s, base64Encoded},
        {u"url decode "_s, u"URL decoded"_s, u"Percent decoding"_s, urlDecoded},
        {u"url encode "_s, u"URL encoded"_s, u"Query-safe percent encoding"_s, urlEncoded},
        {u"json pretty "_s, u"JSON pretty"_s, u"Validated + sorted keys"_s, prettyJson},
        {u"json minify "_s, u"JSON minified"_s, u"Validated compact JSON"_s, minifiedJson},
        {u"sha256 "_s, u"SHA-256"_s, u"UTF-8 digest"_s, sha256},
    };
    constexpr qsizetype maximumBytes = 512'000;
    constexpr qsizetype longestCommand = 14;

    const QString text = input.trimmed();
    if (text.isEmpty())
        throw Error(DeveloperUtilityError::missingInput);
    if (text.toUtf8().size() > maximumBytes)
        throw Error(DeveloperUtilityError::inputTooLarge);
    const QString beginning = CanonicalText::lowerCased(Characters::first(text, longestCommand + 1));
    for (const Utility& utility : utilities) {
        if (utility.answers(beginning))
            return {utility.title, utility.output(text.sliced(utility.command.size()), now), utility.detail};
    }
    throw Error(DeveloperUtilityError::unsupportedCommand);
}
