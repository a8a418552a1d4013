#pragma once

#include "Agenda/AgendaContents.h"
#include "Background/Background.h"
#include "Look/Page.h"

class TextField;
class QPushButton;

// All that the calendar and the contacts window have in common: the access button, reading in the background, search
// and Copy Details. Nothing is read without access, and nothing that was read is kept once the window has closed.
class AgendaWindow : public Page {
protected:
    struct Description {
        QString name; // "Calendar"
        QString purpose;
        QString contentType; // of the application behind "Open Calendar"
        QString searchPlaceholder;
        QList<Table::Column> columns;
        QString notLoaded;
        QString details; // what Copy Details copies: "Event details"
    };

    // One state of access, as the user sees it.
    struct Access {
        enum class Kind { missing, granted, withheld, unavailable };

        Kind kind;
        QString status;
        QString button;
    };

    // A control beside the search field, if there is one, can be used whenever the field can.
    AgendaWindow(const Description& description, QWidget* besideSearch = nullptr);

    // Without a query, the search field keeps its text.
    void showSearching(const std::optional<QString>& query);
    // Looks at the access again and, where it is granted, reads anew.
    void refresh();

    // These give work for the background, which must not touch the window.
    virtual std::function<Access()> looking() const = 0;
    virtual std::function<void()> requesting() const = 0;
    virtual std::function<AgendaContents(std::stop_token)> reading() const = 0;

    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void updateAuthorizationUI();
    void read(QString statusMeanwhile);
    void forget(const QString& emptySentence);
    void applyFilter();
    void connectPressed();
    void requestAccess();
    void copyPressed();

    const Description m_description;
    StatusLine* const m_status;
    QPushButton* const m_connectButton;
    QPushButton* const m_copyButton;
    TextField* const m_searchField;
    Table* const m_table;
    QList<QWidget*> m_needingAccess;

    Access m_access{Access::Kind::unavailable, {}, {}}; // when it was last looked at
    bool m_isLooking = false;
    std::optional<AgendaContents> m_contents;
    QList<AgendaEntry> m_visible;
    Background::Task m_reading;
    bool m_userHasLeft = false;
    bool m_leadsToAccess = false; // once after opening
};
