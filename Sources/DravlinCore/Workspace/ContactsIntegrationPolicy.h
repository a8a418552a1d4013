#pragma once

#include "Json/JsonCoding.h"

#include <QStringList>

#include <optional>

// One contact, with each text already cut to size.
struct ContactSummary {
    QString id;
    QString displayName;
    std::optional<QString> organization;
    QStringList emailAddresses;
    QStringList phoneNumbers;

    bool operator==(const ContactSummary&) const = default;

    static constexpr auto jsonFields()
    {
        using Contact = ContactSummary;
        return std::tuple(Json::Field("id", &Contact::id), Json::Field("displayName", &Contact::displayName),
            Json::Field("organization", &Contact::organization),
            Json::Field("emailAddresses", &Contact::emailAddresses),
            Json::Field("phoneNumbers", &Contact::phoneNumbers));
    }
};

// How much Dravlin takes from the address book, and what it shows of it. Others may have written the contacts, so every
// text has a limit.
namespace ContactsIntegrationPolicy {

inline constexpr int maximumContacts = 512;
inline constexpr int maximumQueryBytes = 4096;
inline constexpr int maximumFieldBytes = 4096;
inline constexpr int maximumValuesPerKind = 4;

// Trimmed and cut; nothing for what is blank.
std::optional<QString> boundedField(const std::optional<QString>& value);

// The first few addresses or numbers, each one once. Letter case and accents make no difference.
QStringList boundedValues(const QStringList& values);

// The contacts that contain the query, by name. An empty query finds all.
QList<ContactSummary> filter(const QList<ContactSummary>& contacts, const QString& query, int limit);

// The contact in a few lines, for pasting.
QString clipboardText(const ContactSummary& contact);

}
