#pragma once

#include <QString>

#include <optional>

// What an address is made of. Absent and present but empty are different answers: "https://example.org/?" has a query.
struct AddressComponents {
    std::optional<QString> scheme;
    std::optional<QString> user;
    std::optional<QString> password;
    std::optional<QString> host; // an IPv6 host keeps its brackets
    std::optional<quint16> port;
    QString path;
    std::optional<QString> query;
    std::optional<QString> fragment;

    QString text() const;
    bool operator==(const AddressComponents&) const = default;
};

// A web, file or other address, or a relative reference to one. Copies are compared and stored by their text, so it
// stays exactly as given. Letters outside ASCII are allowed; escapes are kept, not decoded.
class Address {
public:
    // Nothing when the text breaks RFC 3986 where programs would disagree about what it names.
    static std::optional<Address> parse(const QString& text);

    const QString& text() const { return m_text; }
    const AddressComponents& components() const { return m_components; }
    bool hasScheme(QLatin1StringView scheme) const // in any letter case
    {
        return m_components.scheme && m_components.scheme->compare(scheme, Qt::CaseInsensitive) == 0;
    }
    // HTTPS on its usual port, with nobody's login.
    bool isPlainHTTPS() const;
    // Whether the same server answers for both. Without a port it is that of HTTPS.
    bool hasOriginOf(const Address& other) const;

    bool operator==(const Address& other) const { return m_text == other.m_text; }

private:
    QString m_text;
    AddressComponents m_components;
};

// Keeps any text inside one value of an address's query: "a b&c" becomes "a%20b%26c".
QString percentEncodedQueryValue(const QString& text);

// An address, or a part of one, as people read it: "a%20b" becomes "a b". A file name may hold bytes that are no text.
// Its escapes then stay, so that two such files stay apart.
QString percentDecoded(const QString& address);

// What programs that take no files get in place of one: its path. Any other address stays as it is.
QString pathOrAddress(const Address& address);
// The same for whatever is to be pasted. A shell would run what follows a line feed in a file's name, so a path with
// control characters is given as its address, in which they are escaped.
QString pastedPathOrAddress(const Address& address);
