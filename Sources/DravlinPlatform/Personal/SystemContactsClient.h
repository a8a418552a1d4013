#pragma once

#include "Personal/AgendaStore.h"
#include "Personal/ContactsStoreClient.h"

// The address books of the desktop's own store. Making one costs nothing.
class SystemContactsClient final : public ContactsStoreClient {
public:
    explicit SystemContactsClient(const AgendaReader& reader = {}) : m_store(AgendaKind::contacts, reader) { }

    ContactsAccessState authorizationState() const override;
    bool requestAccessExplicitly() override { return m_store.grant(); }
    AgendaReading<ContactSummary> contacts(std::stop_token stop = {}) override;

private:
    const AgendaStore m_store;
};
