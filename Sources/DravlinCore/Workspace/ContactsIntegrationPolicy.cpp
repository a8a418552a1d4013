#include "Workspace/ContactsIntegrationPolicy.h"

#include "Ranking/QueryNormalizer.h"
#include "Text/BoundedText.h"
#include "Text/CanonicalText.h"
#include "Text/Words.h"

#include <algorithm>

namespace {

QString withoutCaseAndAccents(const QString& text)
{
    constexpr int firstClassOfAccents = 200; // lower classes belong to the spelling of scripts such as Hindi
    QString folded = CanonicalText::decomposed(text.toCaseFolded());
    folded.removeIf([](QChar unit) { return unit.combiningClass() >= firstClassOfAccents; });
    return folded;
}

QString searchText(const ContactSummary& contact)
{
    const QStringList texts = QStringList{contact.displayName, contact.organization.value_or(QString())}
        + contact.emailAddresses + contact.phoneNumbers;
    return QueryNormalizer::normalize(texts.join(u' '));
}

}

std::optional<QString> ContactsIntegrationPolicy::boundedField(const std::optional<QString>& value)
{
    const auto trimmed = trimmedUnlessBlank(value);
    return trimmed ? std::optional(boundedText(*trimmed, maximumFieldBytes)) : std::nullopt;
}

QStringList ContactsIntegrationPolicy::boundedValues(const QStringList& values)
{
    QStringList bounded;
    QStringList seen;
    for (const QString& value : values) {
        const auto field = boundedField(value);
        const QString key = withoutCaseAndAccents(field.value_or(QString()));
        if (!field || seen.contains(key))
            continue;
        seen.append(key);
        bounded.append(*field);
        if (bounded.size() == maximumValuesPerKind)
            break;
    }
    return bounded;
}

QList<ContactSummary> ContactsIntegrationPolicy::filter(
    const QList<ContactSummary>& contacts, const QString& query, int limit)
{
    const QString searched = QueryNormalizer::normalize(boundedText(query, maximumQueryBytes));
    struct Match {
        QString name;
        const ContactSummary* contact;
    };
    QList<Match> matches;
    for (const ContactSummary& contact : contacts) {
        if (searched.isEmpty() || CanonicalText::contains(searchText(contact), searched))
            matches.append({QueryNormalizer::normalize(contact.displayName), &contact});
    }
    std::stable_sort(matches.begin(), matches.end(), [](const Match& left, const Match& right) {
        const auto order = CanonicalText::compare(left.name, right.name);
        return order == 0 ? CanonicalText::compare(left.contact->id, right.contact->id) < 0 : order < 0;
    });

    QList<ContactSummary> found;
    for (const Match& match : matches.first(std::min<qsizetype>(matches.size(), std::clamp(limit, 0, maximumContacts))))
        found.append(*match.contact);
    return found;
}

QString ContactsIntegrationPolicy::clipboardText(const ContactSummary& contact)
{
    QStringList lines = {contact.displayName};
    if (const auto organization = boundedField(contact.organization))
        lines.append(*organization);
    lines += boundedValues(contact.emailAddresses) + boundedValues(contact.phoneNumbers);
    return lines.join(u'\n');
}
