#include "Contacts.h"

#include "Sources.h"
#include "Text/NaturalOrder.h"

#include <libebook/libebook.h>

using namespace Qt::StringLiterals;
using namespace ContactsIntegrationPolicy;

namespace {

std::optional<QString> field(EContact* card, EContactField name)
{
    return boundedField(QString::fromUtf8(static_cast<const char*>(e_contact_get_const(card, name))));
}

QStringList values(EContact* card, EContactField name)
{
    auto* const list = static_cast<GList*>(e_contact_get(card, name));
    QStringList texts;
    for (const GList* link = list; link; link = link->next)
        texts.append(QString::fromUtf8(static_cast<const char*>(link->data)));
    g_list_free_full(list, g_free);
    return boundedValues(texts);
}

// As the card writes it, since many languages begin with the family's name.
std::optional<QString> personName(EContact* card)
{
    const auto whole = field(card, E_CONTACT_FULL_NAME);
    return whole ? whole
                 : boundedField(field(card, E_CONTACT_GIVEN_NAME).value_or(QString()) + u' '
                     + field(card, E_CONTACT_FAMILY_NAME).value_or(QString()));
}

ContactSummary summary(EContact* card)
{
    const std::optional<QString> organization = field(card, E_CONTACT_ORG);
    return {
        .id = field(card, E_CONTACT_UID).value_or(QString()),
        .displayName = personName(card).value_or(organization.value_or(u"Unnamed contact"_s)),
        .organization = organization,
        .emailAddresses = values(card, E_CONTACT_EMAIL),
        .phoneNumbers = values(card, E_CONTACT_TEL),
    };
}

QList<ContactSummary> contactsOf(ESource* source)
{
    constexpr char everybody[] = R"((contains "x-evolution-any-field" ""))";
    EBookClient* const client =
        E_BOOK_CLIENT(e_book_client_connect_sync(source, dontWaitUntilOnline, nullptr, nullptr));
    GSList* cards = nullptr;
    if (!client || !e_book_client_get_contacts_sync(client, everybody, &cards, nullptr, nullptr))
        throw Error(SourceError::unreadable);

    QList<ContactSummary> contacts;
    for (const GSList* link = cards; link; link = link->next) {
        auto* const card = static_cast<EContact*>(link->data);
        if (!e_contact_get(card, E_CONTACT_IS_LIST))
            contacts.append(summary(card));
        g_object_unref(card); // with its photo
    }
    return contacts;
}

}

AgendaReading<ContactSummary> readContacts(const AgendaRequest& request)
{
    auto reading = readSources(E_SOURCE_EXTENSION_ADDRESS_BOOK, request, contactsOf);

    // The server has no order of its own, and the same people must make the cut each time.
    QList<ContactSummary>& contacts = reading.summaries;
    std::ranges::sort(contacts, [](const ContactSummary& left, const ContactSummary& right) {
        const auto order = NaturalOrder::compare(left.displayName, right.displayName);
        return order == 0 ? left.id < right.id : order < 0;
    });
    contacts = contacts.mid(0, maximumContacts);
    return reading;
}
