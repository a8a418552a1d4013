#pragma once

#include "Workspace/AgendaReading.h"
#include "Workspace/ContactsAccessState.h"
#include "Workspace/ContactsIntegrationPolicy.h"

#include <memory>
#include <stop_token>

enum class ContactsIntegrationError { readAccessUnavailable };

// The user's address books, to read and never to change. Calls may come from every thread.
class ContactsStoreClient {
public:
    virtual ~ContactsStoreClient() = default;

    // All of these block, and may throw. This one asks no user and reads no contact.
    virtual ContactsAccessState authorizationState() const = 0;
    // The request is for the access button alone, and tells whether it was granted.
    virtual bool requestAccessExplicitly() = 0;
    virtual AgendaReading<ContactSummary> contacts(std::stop_token stop) = 0;
};

// The window's only way to its client: whichever that is, it isn't asked for contacts without access.
class ContactsIntegrationSession {
public:
    explicit ContactsIntegrationSession(std::shared_ptr<ContactsStoreClient> client) : m_client(std::move(client)) { }

    ContactsAccessState authorizationState() const { return m_client->authorizationState(); }
    bool requestAccessExplicitly() const { return m_client->requestAccessExplicitly(); }

    AgendaReading<ContactSummary> contacts(std::stop_token stop = {}) const
    {
        if (!canReadContacts(authorizationState()))
            return {};
        return m_client->contacts(stop);
    }

private:
    std::shared_ptr<ContactsStoreClient> m_client;
};
