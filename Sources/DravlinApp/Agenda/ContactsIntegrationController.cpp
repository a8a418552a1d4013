#include "Agenda/ContactsIntegrationController.h"

#include "Personal/SystemContactsClient.h"
#include "Text/BoundedText.h"

using namespace Qt::StringLiterals;

namespace {

AgendaEntry entryOf(const ContactSummary& contact)
{
    const QString firstWay = (contact.emailAddresses + contact.phoneNumbers).value(0);
    return {{contact.id, {contact.displayName, firstWay, contact.organization.value_or(QString())}},
        ContactsIntegrationPolicy::clipboardText(contact)};
}

QString statusOf(const AgendaReading<ContactSummary>& contacts, ContactsAccessState state)
{
    const qsizetype count = contacts.summaries.size();
    const QString loaded =
        count > 0 ? u"Loaded %1 locally."_s.arg(counted(count, u"contact"_s)) : u"No contacts were returned."_s;
    return u"Contacts access: %1. %2"_s.arg(displayName(state), loaded)
        + unreadRemark(contacts.unreadSources, u"address book"_s);
}

}

ContactsIntegrationController::ContactsIntegrationController()
    : ContactsIntegrationController(std::make_shared<SystemContactsClient>())
{
}

ContactsIntegrationController::ContactsIntegrationController(std::shared_ptr<ContactsStoreClient> client)
    : AgendaWindow({
        .name = u"Contacts"_s,
        .purpose = purpose.toString(),
        .contentType = u"text/vcard"_s,
        .searchPlaceholder = u"Search loaded contacts"_s,
        .columns = {{u"Name"_s, 280}, {u"Contact"_s, 290}, {u"Organization"_s, 180}},
        .notLoaded = u"Contacts could not be loaded. Dravlin did not modify Contacts data."_s,
        .details = u"Contact details"_s,
    }),
      m_session(std::move(client))
{
}

void ContactsIntegrationController::show(const std::optional<QString>& initialQuery)
{
    showSearching(initialQuery ? std::optional(boundedText(*initialQuery, ContactsIntegrationPolicy::maximumQueryBytes))
                               : std::nullopt);
}

std::function<AgendaWindow::Access()> ContactsIntegrationController::looking() const
{
    return [session = m_session] { return accessOf(session.authorizationState()); };
}

AgendaWindow::Access ContactsIntegrationController::accessOf(ContactsAccessState state)
{
    using Kind = Access::Kind;
    switch (state) {
    case ContactsAccessState::notDetermined:
        return {Kind::missing,
            u"Contacts access is not connected. No permission prompt has been shown by this window."_s,
            u"Grant Contacts Access"_s};
    case ContactsAccessState::authorized:
        return {Kind::granted,
            u"Contacts access: Full access. Dravlin reads only the bounded contact fields shown here and does not "
            "modify contacts."_s,
            u"Access Granted"_s};
    case ContactsAccessState::denied:
        return {Kind::withheld,
            u"Contacts access was denied. Open the desktop's settings, then return here; Dravlin will recheck "
            "automatically. If Dravlin is missing from the list, use Integration Diagnostics for the support reset "
            "path."_s,
            u"Open Privacy Settings"_s};
    case ContactsAccessState::restricted:
        return {Kind::withheld, u"Contacts access is restricted by the desktop or device policy."_s,
            u"Open Privacy Settings"_s};
    case ContactsAccessState::unavailable:
        break;
    }
    return {Kind::unavailable, u"Contacts access is unavailable on this computer."_s, u"Contacts Unavailable"_s};
}

std::function<void()> ContactsIntegrationController::requesting() const
{
    return [session = m_session] { session.requestAccessExplicitly(); };
}

std::function<AgendaContents(std::stop_token)> ContactsIntegrationController::reading() const
{
    return [session = m_session](std::stop_token stop) {
        const auto contacts = session.contacts(stop);
        return AgendaContents(statusOf(contacts, session.authorizationState()), contacts.summaries, entryOf,
            ContactsIntegrationPolicy::filter);
    };
}
