#include "Panel/LauncherView.h"

#include "Base/Publisher.h"
#include "Commands/LauncherQueryRouter.h"
#include "Launcher/MissingFiles.h"
#include "Launcher/UnifiedLauncherModel.h"
#include "Look/Controls.h"
#include "Look/Spinner.h"
#include "Look/SpokenLabel.h"
#include "Look/Style/Painting.h"
#include "Look/Style/Palette.h"
#include "Look/Style/Surface.h"
#include "Look/Style/Symbols.h"
#include "Panel/LauncherList.h"
#include "Panel/ScopeBar.h"
#include "Rows/LauncherRow.h"

#include <QAbstractButton>
#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>
#include <QStackedWidget>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// Where there are too many files already, another location would leave out even more.
QString howToFindMoreFiles(const FileSearchProvider& provider)
{
    return whyFilesAreMissing(provider.reach(), u"in Settings"_s)
        .value_or(u"Missing a file? Add File Search Location lets Dravlin look in more folders."_s);
}

constexpr QMargins footerMargins(16, 7, 16, 8);
constexpr int footerSpacing = 12;

bool movesCursor(int key)
{
    return key == Qt::Key_Left || key == Qt::Key_Right || key == Qt::Key_Home || key == Qt::Key_End;
}

// With its cursor in the accent colour. Qt's own keys and clicks would also offer what they select to the middle
// button. Many programs drop their selection then, and it is the one to paste over.
class SearchField : public TextField {
public:
    SearchField()
        : TextField(u"Search Dravlin"_s, u"\u2009Search Dravlin"_s) // a thin space keeps it clear of the cursor
    {
        setAccessibleDescription(accessibleName()); // else the placeholder would be spoken as well
    }

protected:
    void keyPressEvent(QKeyEvent* event) override
    {
        if (event->matches(QKeySequence::SelectAll))
            return selectAll();
        if (event->modifiers().testFlag(Qt::ShiftModifier) && movesCursor(event->key()))
            return selectUpTo(*event);
        const bool isUndone = event->matches(QKeySequence::Undo);
        if (!isUndone && !event->matches(QKeySequence::Redo))
            return TextField::keyPressEvent(event);
        isUndone ? undo() : redo();
        deselect(); // to type on behind what is back
    }

    void mouseReleaseEvent(QMouseEvent* event) override
    {
        if (event->button() != Qt::LeftButton || !hasSelectedText())
            TextField::mouseReleaseEvent(event);
    }

    void contextMenuEvent(QContextMenuEvent* event) override
    {
        if (event->reason() == QContextMenuEvent::Keyboard)
            event->ignore(); // the menu key means the selected row
        else
            TextField::contextMenuEvent(event);
    }

    void paintEvent(QPaintEvent* event) override
    {
        TextField::paintEvent(event);
        if (!hasFocus() || hasSelectedText())
            return;
        // The style's own cursor stands in the middle of a rectangle that is wider on both sides.
        QRect cursor = cursorRect().adjusted(5, 0, 0, 0);
        cursor.setWidth(2);
        QPainter(this).fillRect(cursor, palette().brush(ColorRole::accent));
    }

private:
    // Selects up to where the same key without Shift moves the cursor.
    void selectUpTo(const QKeyEvent& event)
    {
        const int cursor = cursorPosition();
        const int other = cursor == selectionStart() ? selectionEnd() : selectionStart();
        const int start = hasSelectedText() ? other : cursor;
        deselect(); // else the cursor would only go to its end
        QKeyEvent move(event.type(), event.key(), event.modifiers() & ~Qt::ShiftModifier);
        TextField::keyPressEvent(&move);
        setSelection(start, cursorPosition() - start);
    }
};

class Symbol : public QWidget {
public:
    Symbol(const QString& name, int side) : m_name(name)
    {
        setFixedWidth(side);
        setMinimumHeight(side);
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter(this).drawPixmap(0, (height() - width() + 1) / 2,
            Symbols::pixmap(m_name, width(), palette().color(ColorRole::secondText), devicePixelRatioF()));
    }

private:
    const QString m_name;
};

// For whoever has no Escape at hand. It takes the whole end of the line, where a finger finds it.
class CloseButton : public QAbstractButton {
public:
    CloseButton()
    {
        setAccessibleName(u"Close"_s);
        setToolTip(accessibleName());
        setFocusPolicy(Qt::NoFocus); // Escape does the same
        setFixedSize(44, 43);
        setMouseTracking(true);
    }

protected:
    // As the launcher opens, XWayland puts the pointer where it last saw it: here, after a click that closed it.
    void mouseMoveEvent(QMouseEvent* event) override
    {
        m_isPointedAt = true;
        update();
        QAbstractButton::mouseMoveEvent(event);
    }

    void leaveEvent(QEvent*) override
    {
        m_isPointedAt = false;
        update();
    }

    void paintEvent(QPaintEvent*) override
    {
        constexpr int side = 16;
        const bool isStrong = m_isPointedAt || isDown();
        QPainter painter(this);
        QRect plate(0, 0, Painting::controlHeight, Painting::controlHeight);
        plate.moveCenter(rect().center());
        if (isStrong)
            Painting::plate(painter, plate, Painting::controlRadius,
                palette().color(isDown() ? ColorRole::line : ColorRole::control), palette().color(ColorRole::edge));
        painter.drawPixmap((width() - side) / 2, (height() - side) / 2,
            Symbols::pixmap(u"xmark"_s, side, palette().color(isStrong ? ColorRole::text : ColorRole::secondText),
                devicePixelRatioF()));
    }

private:
    bool m_isPointedAt = false;
};

QLabel* label(const QFont& font, QPalette::ColorRole role)
{
    auto* label = new QLabel;
    label->setFont(font);
    label->setTextFormat(Qt::PlainText);
    label->setForegroundRole(role);
    return label;
}

}

LauncherView::LauncherView(UnifiedLauncherModel& model)
    : m_model(model), m_searchField(new SearchField), m_results(new QStackedWidget), m_list(new LauncherList(model)),
      m_spinner(new Spinner), m_emptyState(emptyState()), m_status(new SpokenLabel(Label::Kind::small))
{
    auto* scopeBar = new ScopeBar(model);
    for (QWidget* page : {static_cast<QWidget*>(m_list), m_spinner, m_emptyState})
        m_results->addWidget(page);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(header());
    layout->addWidget(scopeBar);
    layout->addSpacing(10);
    layout->addWidget(Controls::divider());
    layout->addWidget(m_results, 1);
    layout->addWidget(Controls::divider());
    layout->addLayout(footer());

    m_patience.setSingleShot(true);
    m_patience.setInterval(150ms);
    connect(&m_patience, &QTimer::timeout, this, [this] { m_results->setCurrentWidget(m_spinner); });

    // Once a screen reader has heard of the search field.
    const auto speakSelection = [this](const QWidget*, const QWidget* focus) {
        if (focus == m_searchField)
            m_list->speakSelection();
    };
    connect(qApp, &QApplication::focusChanged, this, speakSelection, Qt::QueuedConnection);

    connect(m_list, &LauncherList::actionRequested, this, &LauncherView::actionRequested);
    connect(scopeBar, &ScopeBar::commandRequested, this, &LauncherView::commandRequested);
    connect(&model, &UnifiedLauncherModel::queryChanged, this, &LauncherView::showQuery);
    connect(&model, &UnifiedLauncherModel::resultsChanged, this, &LauncherView::showState);
    connect(&model, &UnifiedLauncherModel::stateChanged, this, &LauncherView::showState);
    showQuery();
    showStatus();
}

int LauncherView::rowsOnPage() const { return m_list->rowsOnPage(); }

QLayout* LauncherView::header()
{
    m_searchField->setFrame(false);
    m_searchField->setFont(fontOfSize(21));
    m_searchField->setTextMargins(-2, 0, 0, 0);
    m_searchField->setFixedHeight(25);
    // Whoever changes the text: the keyboard, an input method or a screen reader. But not the model itself.
    connect(m_searchField, &TextField::changed, this, [this] {
        const QString text = m_searchField->text();
        if (text != m_model.query())
            m_model.type(text);
    });
    connect(m_searchField, &TextField::returnPressed, this, [this] {
        m_model.withSelectedResult(
            [this](const UnifiedLauncherResult& result) { Q_EMIT actionRequested(LauncherAction::primary, result); });
    });

    auto* const close = new CloseButton;
    connect(close, &QAbstractButton::clicked, this, &LauncherView::dismissRequested);

    auto* header = new QHBoxLayout;
    header->setContentsMargins(20, 9, 6, 3);
    header->setSpacing(0);
    header->addWidget(new Symbol(u"magnifyingglass"_s, 22));
    header->addSpacing(12);
    header->addWidget(m_searchField);
    header->addWidget(close);
    return header;
}

QWidget* LauncherView::emptyState()
{
    m_emptyTitle = new SpokenLabel(Label::Kind::title);
    m_emptyTitle->setFont(fontOfSize(18, QFont::DemiBold));
    m_emptyDescription = label(fontOfSize(13), ColorRole::secondText);
    for (QLabel* const text : {static_cast<QLabel*>(m_emptyTitle), m_emptyDescription}) {
        text->setWordWrap(true);
        text->setAlignment(Qt::AlignCenter);
    }

    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    layout->setContentsMargins(170, 0, 170, 0);
    layout->setSpacing(10);
    layout->addStretch();
    layout->addWidget(new Symbol(u"magnifyingglass"_s, 44), 0, Qt::AlignHCenter);
    layout->addWidget(m_emptyTitle);
    layout->addWidget(m_emptyDescription);
    layout->addStretch();
    return page;
}

QLayout* LauncherView::footer()
{
    // All keys don't fit into the line. They are a hover away, and in the shortcut guide.
    m_keys = label(fontOfSize(11), ColorRole::secondText);
    m_keys->setText(u"↑↓ Navigate  •  Enter Open/Paste/Run  •  Ctrl+Enter Copy/Reveal  •  Ctrl+E Emoji"_s);
    const QString allKeys =
        u"↑↓ Navigate  •  Enter Open/Paste/Run  •  Shift+Enter Plain Text/File  •  Ctrl+Enter Copy/Reveal  •  "
        "Ctrl+Shift+P Pin  •  Ctrl+Shift+F Favorite  •  Ctrl+Delete Delete  •  Ctrl+E Emoji  •  "
        "Settings > Shortcuts for full guide"_s;
    m_keys->setToolTip(allKeys);
    m_keys->setAccessibleName(allKeys);

    m_maker = label(fontOfSize(12), ColorRole::secondText);
    m_maker->setText(u"Dravlin — %1"_s.arg(Publisher::tradeName));
    m_status->setWordWrap(false);

    auto* footer = new QHBoxLayout;
    footer->setContentsMargins(footerMargins);
    footer->setSpacing(footerSpacing);
    footer->addWidget(m_status, 1);
    footer->addWidget(m_maker, 1);
    footer->addWidget(m_keys);
    return footer;
}

void LauncherView::showQuery()
{
    if (!isVisible())
        m_searchField->setText(m_model.query());
    else if (m_searchField->text() != m_model.query())
        m_searchField->replaceText(m_model.query()); // what was typed before a scope was chosen can be had back
    m_searchField->setFocus(); // back from the button that chose a scope, to type on
}

void LauncherView::showStatus()
{
    // What explains an empty list stands in its place.
    const bool saysListItself = m_model.results().isEmpty() && m_model.statusMessage() == m_model.notice();
    // An extension's message may have any number of lines, and would take the list's room.
    const QString status = onOneLine(saysListItself ? QString() : m_model.statusMessage().value_or(QString()));
    const int room = width() - footerMargins.left() - footerMargins.right();
    m_status->say(m_status->fontMetrics().elidedText(status, Qt::ElideMiddle, room)); // the reason stands at the end
    m_maker->setVisible(status.isEmpty());
    m_keys->setVisible(m_status->sizeHint().width() + footerSpacing + m_keys->sizeHint().width() <= room);
}

void LauncherView::showState()
{
    showStatus();

    if (m_model.results().isEmpty() && m_model.isLoading()) {
        if (!isVisible())
            m_results->setCurrentWidget(m_list); // "No matches" belongs to the former search
        if (!m_patience.isActive())
            m_patience.start();
        return;
    }
    m_patience.stop();
    if (!m_model.results().isEmpty())
        return m_results->setCurrentWidget(m_list);
    const bool isBlank = m_model.query().isEmpty();
    const std::optional<QString> notice = m_model.notice();
    const bool mayMissFile =
        !notice && (m_model.scope() == LauncherQueryScope::all || m_model.scope() == LauncherQueryScope::files);
    if (std::exchange(m_emptyScope, m_model.scope()) != m_model.scope())
        m_emptyTitle->say({}); // that another kind has none either is news
    m_emptyTitle->say(notice.value_or(isBlank ? u"Nothing here yet"_s : u"No matches"_s));
    m_emptyDescription->setText(isBlank
            ? (notice ? QString() : u"Your most recent clipboard items appear here. "_s)
                + u"Start typing to search apps, files, Quicklinks, Snippets, Notes, window layouts, Calendar, "
                  "Contacts, settings, commands, and calculations."_s
            : u"Try another search, or narrow with app: / clip: / file: / link: / snip: / calc: / window: / note: / "
              "settings: / ext: / ai: / workflow: / calendar: / contacts: / sys: / dev:."_s
                + (mayMissFile ? u"\n\n"_s + howToFindMoreFiles(*m_model.services().fileSearchProvider) : QString()));
    m_results->setCurrentWidget(m_emptyState);
}

void LauncherView::showEvent(QShowEvent* event)
{
    m_searchField->setFocus();
    QWidget::showEvent(event);
}

void LauncherView::resizeEvent(QResizeEvent* event)
{
    QWidget::resizeEvent(event);
    showStatus();
}

void LauncherView::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Escape)
        Q_EMIT dismissRequested();
    else if (event->key() == Qt::Key_Menu || event->keyCombination() == (Qt::SHIFT | Qt::Key_F10))
        m_list->showMenuOfSelectedRow();
    else if (!m_searchField->hasFocus() && !event->text().isEmpty() && event->text().front().isPrint())
        typeOn(*event);
    else
        QWidget::keyPressEvent(event);
}

// Back from a button that had the keyboard.
void LauncherView::typeOn(QKeyEvent& event)
{
    m_searchField->setFocus();
    QCoreApplication::sendEvent(m_searchField, &event);
}

void LauncherView::paintEvent(QPaintEvent*) { paintSurface(*this); }
