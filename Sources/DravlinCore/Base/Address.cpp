#include "Base/Address.h"

#include "Text/Utf8.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

constexpr quint16 httpsPort = 443;

bool isWellFormed(const QString& text)
{
    // A backslash ends the host in a browser but not in RFC 3986. Invisible marks mislead readers.
    static const QRegularExpression forbidden(
        uR"([\s\p{Cc}\x{061C}\x{200B}\x{200E}\x{200F}\x{202A}-\x{202E}\x{2066}-\x{2069}<>"\\]|%(?![0-9A-Fa-f]{2}))"_s,
        QRegularExpression::UseUnicodePropertiesOption);
    return text.isValidUtf16() && !text.contains(forbidden);
}

std::optional<QString> captured(const QRegularExpressionMatch& match, QStringView name)
{
    return match.hasCaptured(name) ? std::optional(match.captured(name)) : std::nullopt;
}

bool readAuthority(const QString& authority, AddressComponents& components)
{
    static const QRegularExpression form(u"^((?<user>[^:@\\[\\]]*)(:(?<password>[^@\\[\\]]*))?@)?"
                                         u"(?<host>\\[[0-9A-Fa-f:.]+\\]|[^:@\\[\\]]*)(:(?<port>[0-9]*))?$"_s);
    const auto match = form.match(authority);
    if (!match.hasMatch())
        return false;
    components.user = captured(match, u"user");
    components.password = captured(match, u"password");
    components.host = match.captured(u"host");
    if (const QString port = match.captured(u"port"); !port.isEmpty()) {
        bool fits = false;
        components.port = port.toUShort(&fits);
        return fits;
    }
    return true;
}

}

std::optional<Address> Address::parse(const QString& text)
{
    static const QRegularExpression form(u"^((?<scheme>[A-Za-z][A-Za-z0-9+.-]*):)?(//(?<authority>[^/?#]*))?"
                                         u"(?<path>[^?#]*)(\\?(?<query>[^#]*))?(#(?<fragment>.*))?$"_s);
    if (text.isEmpty() || !isWellFormed(text))
        return std::nullopt;
    const auto match = form.match(text);
    if (!match.hasMatch())
        return std::nullopt;

    Address address;
    address.m_text = text;
    address.m_components.scheme = captured(match, u"scheme");
    address.m_components.path = match.captured(u"path");
    address.m_components.query = captured(match, u"query");
    address.m_components.fragment = captured(match, u"fragment");
    if (const auto authority = captured(match, u"authority");
        authority && !readAuthority(*authority, address.m_components))
        return std::nullopt;
    // Without a scheme, a colon in the first segment would read as one.
    const auto& parts = address.m_components;
    if (!parts.scheme && !parts.host && parts.path.section(u'/', 0, 0).contains(u':'))
        return std::nullopt;
    return address;
}

bool Address::isPlainHTTPS() const
{
    return hasScheme("https"_L1) && m_components.host && !m_components.host->isEmpty() && !m_components.user
        && !m_components.password && m_components.port.value_or(httpsPort) == httpsPort;
}

bool Address::hasOriginOf(const Address& other) const
{
    const auto origin = [](const AddressComponents& parts) {
        const auto lowered = [](const std::optional<QString>& text) {
            return text ? std::optional(text->toLower()) : std::nullopt;
        };
        return std::tuple(lowered(parts.scheme), lowered(parts.host), parts.port.value_or(httpsPort));
    };
    return origin(m_components) == origin(other.m_components);
}

QString AddressComponents::text() const
{
    QString text;
    if (scheme)
        text += *scheme + u':';
    if (host) {
        text += "//"_L1;
        if (user)
            text += *user + (password ? u':' + *password : QString()) + u'@';
        text += *host;
        if (port)
            text += u':' + QString::number(*port);
    }
    if (host && !path.isEmpty() && !path.startsWith(u'/'))
        text += u'/'; // else the path would go on with the host's name
    text += path;
    if (query)
        text += u'?' + *query;
    if (fragment)
        text += u'#' + *fragment;
    return text;
}

QString percentEncodedQueryValue(const QString& text)
{
    return QString::fromLatin1(text.toUtf8().toPercentEncoding("!$'()*,/:;@"));
}

QString percentDecoded(const QString& address)
{
    return decodeUtf8(QByteArray::fromPercentEncoding(address.toUtf8())).value_or(address);
}

QString pathOrAddress(const Address& address)
{
    const AddressComponents& parts = address.components();
    if (!address.hasScheme("file"_L1) || !parts.host.value_or(QString()).isEmpty())
        return address.text();
    return decodeUtf8(QByteArray::fromPercentEncoding(parts.path.toUtf8())).value_or(address.text());
}

QString pastedPathOrAddress(const Address& address)
{
    const QString path = pathOrAddress(address);
    const auto isControl = [](QChar character) { return character.category() == QChar::Other_Control; };
    return std::ranges::any_of(path, isControl) ? address.text() : path;
}
