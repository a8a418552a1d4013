#include "SelfChecks/Modes.h"

#include "Personal/ContactsStoreClient.h"
#include "SelfChecks/Features/AgendaEntrances.h"

using namespace Qt::StringLiterals;

namespace {

enum class M7ContactsAcceptanceError { implicitPermissionRequest, routeMissing, shortcutMissing, filterMissing };
using enum M7ContactsAcceptanceError;

// It would hand out its contact to anybody: holding back is up to the session.
struct M7ContactsFakeClient final : ContactsStoreClient {
    ContactsAccessState state = ContactsAccessState::notDetermined;
    int requestCount = 0;
    int readCount = 0;

    ContactsAccessState authorizationState() const override { return state; }

    bool requestAccessExplicitly() override
    {
        ++requestCount;
        state = ContactsAccessState::authorized;
        return true;
    }

    AgendaReading<ContactSummary> contacts(std::stop_token) override
    {
        ++readCount;
        return {{{u"contacts.acceptance"_s, u"Dravlin Contact"_s, u"Local Test"_s, {u"contact@example.org"_s},
            {u"+000000000"_s}}}};
    }
};

QString run()
{
    const auto client = std::make_shared<M7ContactsFakeClient>();
    const ContactsIntegrationSession session(client);
    require(session.contacts().summaries.isEmpty() && client->readCount == 0 && client->requestCount == 0,
        implicitPermissionRequest);

    session.requestAccessExplicitly();
    const QList<ContactSummary> contacts = session.contacts().summaries;
    // Only the address holds this word.
    require(ContactsIntegrationPolicy::filter(contacts, u"example"_s, 512).size() == 1, filterMissing);

    require(AgendaEntrances::routes(
                u"contacts: example"_s, LauncherQueryScope::contacts, {u"contacts.open"_s}, u"example"_s),
        routeMissing);
    require(AgendaEntrances::hasShortcuts({u"global.contacts"_s, u"launcher.contacts"_s}), shortcutMissing);

    return u"explicit permission boundary + bounded memory-only local read + contacts routing/shortcuts PASS; "
           "fixture contacts %1."_s.arg(contacts.size());
}

}

// No contact is read before the user asks for it. The user's own address books stay untouched.
const SelfCheckMode m7ContactsAcceptance{"M7 Contacts/context smoke"_L1, run};
