#pragma once

#include "Background/Background.h"
#include "Look/Page.h"
#include "Workspace/CalendarAccessState.h"
#include "Workspace/ContactsAccessState.h"

class QPushButton;
class TextWell;

// A few lines about the access to calendars and contacts that are safe to send to support. It reads neither.
class IntegrationDiagnosticsController final : public Page {
public:
    IntegrationDiagnosticsController();

    // With the states as they are now.
    void show();

    static QString snapshotText(CalendarAccessState calendar, ContactsAccessState contacts);

private:
    void refresh();

    TextWell* const m_diagnostics;
    StatusLine* const m_status;
    QPushButton* m_copy;
    Background::Task m_reading;
};
