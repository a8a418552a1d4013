#pragma once

#include "Agenda/AgendaWindow.h"
#include "Personal/ContactsStoreClient.h"

// The window in which the user looks a person up.
class ContactsIntegrationController final : public AgendaWindow {
public:
    // What the user reads before they grant access.
    static constexpr QStringView purpose =
        u"Contacts stay in memory only. Dravlin never requests Contacts access until you explicitly grant it here.";

    ContactsIntegrationController(); // on the desktop's address books
    explicit ContactsIntegrationController(std::shared_ptr<ContactsStoreClient> client);

    void show(const std::optional<QString>& initialQuery = {});

private:
    static Access accessOf(ContactsAccessState state);
    std::function<Access()> looking() const override;
    std::function<void()> requesting() const override;
    std::function<AgendaContents(std::stop_token)> reading() const override;

    const ContactsIntegrationSession m_session;
};
