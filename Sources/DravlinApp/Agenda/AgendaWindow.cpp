#include "Agenda/AgendaWindow.h"

#include "Base/Reason.h"
#include "Editors/DesktopErrands.h"
#include "Look/Controls.h"
#include "Look/Label.h"

#include <QKeyEvent>

using namespace Qt::StringLiterals;

namespace {

QList<Table::Row> rowsOf(const QList<AgendaEntry>& entries)
{
    QList<Table::Row> rows;
    std::ranges::transform(entries, std::back_inserter(rows), &AgendaEntry::row);
    return rows;
}

}

AgendaWindow::AgendaWindow(const Description& description, QWidget* besideSearch)
    : Page({.title = description.name,
        .heading = description.name,
        .sentence = description.purpose,
        .size = {780, 560},
        .minimumSize = QSize(660, 430)}),
      m_description(description), m_status(new StatusLine),
      m_connectButton(Controls::button(u"Checking Access…"_s, [this] { connectPressed(); })),
      m_copyButton(Controls::defaultButton(u"Copy Details"_s, [this] { copyPressed(); })),
      m_searchField(Controls::searchField(description.searchPlaceholder, [this] { applyFilter(); })),
      m_table(new Table(description.name, description.columns, {}))
{
    QPushButton* const refreshButton = Controls::button(u"Recheck & Refresh"_s, [this] { refresh(); });
    QPushButton* const openButton = Controls::button("Open "_L1 + description.name,
        [this] { DesktopErrands::openApplication(*m_status, m_description.contentType, m_description.name); });
    QList<QWidget*> searchControls = {m_searchField};
    if (besideSearch)
        searchControls.append(besideSearch);
    m_needingAccess = searchControls + QList<QWidget*>{refreshButton};

    add(m_status);
    addRow({m_connectButton, refreshButton, openButton});
    addRow(searchControls, {m_copyButton});
    add(m_table);

    m_connectButton->setEnabled(false);
    m_copyButton->setEnabled(false);
    connect(m_table, &Table::selectedRowChanged, this,
        [this] { m_copyButton->setEnabled(m_table->selectedRow().has_value()); });
    connect(m_table, &Table::rowDoubleClicked, this, &AgendaWindow::copyPressed);
    connect(this, &Page::closed, this, [this] {
        forget({});
        m_searchField->setText({});
    });
}

void AgendaWindow::showSearching(const std::optional<QString>& query)
{
    if (query) {
        m_searchField->setText(*query);
        applyFilter();
    }
    // Whoever came to search isn't led to the access button: their space or Return must not grant anything.
    m_leadsToAccess = !query;
    present(m_searchField->isEnabled() ? static_cast<QWidget*>(m_searchField) : m_table);
    refresh();
}

void AgendaWindow::refresh()
{
    m_userHasLeft = false;
    if (m_isLooking)
        return; // a bus that hangs would keep one more thread each time
    m_isLooking = true;
    const QString statusMeanwhile = m_contents ? m_contents->status : m_status->text();
    m_status->sayWhileWorking(statusMeanwhile);
    const auto goOn = [this, statusMeanwhile](std::future<Access> access) {
        m_isLooking = false;
        if (!isVisible())
            return; // a closed window reads nothing
        try {
            m_access = access.get();
        } catch (const std::exception& error) {
            qWarning("Nobody knows whether %s may be read: %s", qUtf8Printable(m_description.name), error.what());
            return m_status->say(withReasonBelow(m_description.notLoaded, error));
        }
        updateAuthorizationUI();
        if (m_access.kind == Access::Kind::granted)
            read(statusMeanwhile);
    };
    const auto look = [access = looking()](std::stop_token) { return access(); };
    Background::run(this, Background::Kind::longWait, look, goOn).letFinish();
}

bool AgendaWindow::event(QEvent* event)
{
    // Whoever comes back from another window may have changed the access, an event or a card there.
    if (event->type() == QEvent::WindowDeactivate)
        m_userHasLeft = true;
    else if (event->type() == QEvent::WindowActivate && m_userHasLeft && isVisible())
        refresh();
    return Page::event(event);
}

// As in the launcher, the arrows choose a row while the keyboard stays in the search field.
void AgendaWindow::keyPressEvent(QKeyEvent* event)
{
    const auto row = m_table->selectedRow();
    if (m_connectButton->hasFocus() && !event->text().trimmed().isEmpty())
        m_table->setFocus(); // whoever types means to search after all
    if (row && (event->key() == Qt::Key_Up || event->key() == Qt::Key_Down))
        m_table->selectRow(std::clamp(*row + (event->key() == Qt::Key_Up ? -1 : 1), 0, int(m_visible.size()) - 1));
    else
        Page::keyPressEvent(event);
}

void AgendaWindow::updateAuthorizationUI()
{
    using enum Access::Kind;
    const bool isGranted = m_access.kind == granted, wasGranted = m_searchField->isEnabled();
    m_connectButton->setText(verbatim(m_access.button));
    m_connectButton->setEnabled(m_access.kind == missing || m_access.kind == withheld);
    if (!isGranted && m_needingAccess.contains(focusWidget()))
        m_table->setFocus(); // else the access button might get it
    for (QWidget* const control : std::as_const(m_needingAccess))
        control->setEnabled(isGranted);
    if (isGranted && !wasGranted)
        m_searchField->setFocus();
    if (std::exchange(m_leadsToAccess, false) && m_connectButton->isEnabled() && focusWidget() == m_table)
        m_connectButton->setFocus(); // there is nothing else to do
    if (isGranted)
        return;
    m_status->say(m_access.status);
    forget(m_access.kind == unavailable
            ? u"This needs Evolution Data Server, where the desktop keeps calendars and contacts. Its package is "
              "evolution-data-server."_s
            : u"Nothing is read without your permission."_s);
}

void AgendaWindow::read(QString statusMeanwhile)
{
    if (!m_contents) {
        statusMeanwhile = m_access.status;
        m_status->sayWhileWorking(statusMeanwhile);
        m_table->setEmptySentence({});
    }
    const auto show = [this, statusMeanwhile](std::future<AgendaContents> contents) {
        try {
            m_contents = contents.get();
        } catch (const std::exception& error) {
            qWarning("%s could not be read: %s", qUtf8Printable(m_description.name), qUtf8Printable(errorName(error)));
            forget({});
            m_status->say(withReasonBelow(m_description.notLoaded, error));
            return;
        }
        applyFilter();
        // The click that brings the user back starts a read, and may also have copied something: that stays said.
        if (m_status->text() == statusMeanwhile)
            m_status->say(m_contents->status);
    };
    m_reading = Background::run(this, Background::Kind::longWait, reading(), show);
}

void AgendaWindow::forget(const QString& emptySentence)
{
    m_reading.cancel();
    m_contents.reset();
    m_visible.clear();
    m_table->setRows({});
    m_table->setEmptySentence(emptySentence);
}

void AgendaWindow::applyFilter()
{
    if (!m_contents)
        return;
    const QString query = m_searchField->text();
    const QList<Table::Row> before = rowsOf(m_visible);
    m_visible = m_contents->matching(query);
    m_table->setEmptySentence(query.trimmed().isEmpty() ? u"Nothing to show."_s : u"Nothing matches your search."_s);
    // New rows scroll to the selection, away from where the user is reading.
    if (const QList<Table::Row> rows = rowsOf(m_visible); rows != before)
        m_table->setRows(rows);
    if (!m_visible.isEmpty() && !m_table->selectedRow())
        m_table->selectRow(0);
}

void AgendaWindow::connectPressed()
{
    if (m_access.kind == Access::Kind::missing)
        requestAccess();
    else if (m_access.kind == Access::Kind::withheld)
        DesktopErrands::openSettings(*m_status);
    else
        refresh();
}

void AgendaWindow::requestAccess()
{
    m_table->setFocus(); // else the next button gets it, and with it a second press
    m_connectButton->setEnabled(false);
    m_status->sayWhileWorking(u"Waiting for your %1 permission choice…"_s.arg(m_description.name));
    const auto request = [work = requesting()](std::stop_token) { work(); };
    const auto answered = [this](std::future<void> answer) {
        if (!isVisible())
            return; // a closed window reads nothing
        try {
            answer.get();
            refresh();
        } catch (const std::exception& error) {
            qWarning("Access was not granted: %s", error.what());
            updateAuthorizationUI();
            m_status->say(
                u"%1 permission request failed safely. Try again; no %1 data was read."_s.arg(m_description.name));
        }
    };
    Background::run(this, Background::Kind::longWait, request, answered).letFinish();
}

void AgendaWindow::copyPressed()
{
    if (const auto row = m_table->selectedRow()) {
        DesktopErrands::copy(*m_status, m_visible.at(*row).details, m_description.details + " copied."_L1,
            m_description.details + " could not be copied."_L1);
    }
}
