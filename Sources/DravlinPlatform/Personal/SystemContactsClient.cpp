#include "Personal/SystemContactsClient.h"

ContactsAccessState SystemContactsClient::authorizationState() const
{
    using enum ContactsAccessState;
    constexpr ContactsAccessState states[] = {unavailable, notDetermined, authorized};
    return states[std::size_t(m_store.access())];
}

AgendaReading<ContactSummary> SystemContactsClient::contacts(std::stop_token stop)
{
    const auto reading = m_store.read<ContactSummary>(stop);
    if (!reading)
        throw Error(ContactsIntegrationError::readAccessUnavailable);
    return *reading;
}
