#pragma once

#include "Agenda/AgendaWindow.h"
#include "Personal/CalendarEventStoreClient.h"

class QComboBox;

// The window with the events of the coming days.
class CalendarIntegrationController final : public AgendaWindow {
public:
    // What the user reads before they grant access.
    static constexpr QStringView purpose = u"Upcoming events stay in memory only. Dravlin never requests Calendar "
                                           "access until you explicitly grant it here.";

    CalendarIntegrationController(); // on the desktop's calendars
    explicit CalendarIntegrationController(std::shared_ptr<CalendarEventStoreClient> client);

    void show(const std::optional<QString>& initialQuery = {});

private:
    CalendarIntegrationController(std::shared_ptr<CalendarEventStoreClient> client, QComboBox* range);

    static Access accessOf(CalendarAccessState state);
    std::function<Access()> looking() const override;
    std::function<void()> requesting() const override;
    std::function<AgendaContents(std::stop_token)> reading() const override;

    const CalendarIntegrationSession m_session;
    QComboBox* const m_range;
};
