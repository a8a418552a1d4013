#pragma once

#include "Look/Label.h"
#include "Look/Page.h"
#include "Look/Table.h"
#include "Personal/CalendarEventStoreClient.h"
#include "Support/Testing.h"

#include <QLineEdit>
#include <QPushButton>
#include <QTest>

#include <atomic>
#include <mutex>

// Stands in for the desktop's store, which knows fewer states and doesn't fail when it is told to.
struct TestCalendar final : CalendarEventStoreClient {
    std::atomic<CalendarAccessState> state = CalendarAccessState::fullAccess;
    std::atomic<int> requests = 0, reads = 0, days = 0;
    std::atomic<bool> fails = false;
    std::mutex hold; // whoever has it keeps requests and reads waiting
    AgendaReading<CalendarEventSummary> events;

    CalendarAccessState authorizationState() const override { return state; }

    bool requestFullAccessExplicitly() override
    {
        ++requests;
        answer();
        state = CalendarAccessState::fullAccess;
        return true;
    }

    AgendaReading<CalendarEventSummary> upcomingEvents(int lookAheadDays, std::stop_token) override
    {
        days = lookAheadDays;
        ++reads;
        answer();
        return events;
    }

private:
    void answer()
    {
        const std::lock_guard wait(hold);
        if (fails)
            throw Error(CalendarIntegrationError::readAccessUnavailable);
    }
};

// A page as the user sees it.
class OpenPage {
public:
    explicit OpenPage(Page& page) : m_page(page) { }

    QPushButton& button(const QString& title) const
    {
        for (QPushButton* const button : m_page.findChildren<QPushButton*>()) {
            if (button->text() == verbatim(title))
                return *button;
        }
        throw std::runtime_error("No button is titled " + title.toStdString());
    }

    QLineEdit& search() const { return *m_page.findChild<QLineEdit*>(); }
    Table& table() const { return *m_page.findChild<Table*>(); }

    QStringList column(int index) const
    {
        QStringList cells;
        for (int row = 0; row < table().model()->rowCount(); ++row)
            cells.append(table().model()->index(row, index).data().toString());
        return cells;
    }

    QString status() const
    {
        const QList<QWidget*> widgets = m_page.findChildren<QWidget*>();
        const auto isStatus = [](QWidget* widget) { return dynamic_cast<StatusLine*>(widget) != nullptr; };
        return static_cast<StatusLine*>(*std::ranges::find_if(widgets, isStatus))->text();
    }

    // Waits until that is the status.
    testing::AssertionResult says(const QString& text) const
    {
        if (QTest::qWaitFor([&] { return status() == text; }, 30'000))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "it says: " << status().toStdString();
    }

private:
    Page& m_page;
};
