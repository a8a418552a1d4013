#include "Look/Page.h"

#include "Look/AccessibleRole.h"
#include "Look/BreakingRow.h"
#include "Look/Label.h"
#include "Look/Spinner.h"
#include "Look/SpokenLabel.h"
#include "Look/WindowKeys.h"
#include "Look/Windows.h"

#include <QBoxLayout>
#include <QEvent>
#include <QPointer>

using namespace Qt::StringLiterals;

namespace {

constexpr int pageMargin = 22;
constexpr int labelWidth = 130;
constexpr int lowestWell = 36;

bool expands(const QWidget* widget, Qt::Orientation direction)
{
    return widget->sizePolicy().expandingDirections().testFlag(direction);
}

// On a small display, the space above, below and between things goes before they do.
void tighten(QLayout& layout)
{
    constexpr int space = 8;
    if (layout.spacing() <= space)
        return; // once is enough, and each time asks for another
    const QMargins usual = layout.contentsMargins();
    layout.setSpacing(space);
    layout.setContentsMargins(
        usual.left(), std::min(usual.top(), space), usual.right(), std::min(usual.bottom(), space));
}

}

Section::Section(const QString& heading, const QString& sentence) : m_column(new QVBoxLayout(this))
{
    m_column->setContentsMargins(0, 0, 0, 0);
    m_column->setSpacing(12);
    auto* const header = new QVBoxLayout;
    header->setContentsMargins(0, 0, 0, 4);
    header->setSpacing(2);
    if (!heading.isEmpty())
        header->addWidget(new Label(Label::Kind::heading, heading));
    if (!sentence.isEmpty())
        header->addWidget(new Label(Label::Kind::quiet, sentence));
    if (header->count() > 0)
        m_column->addLayout(header);
    else
        delete header;
    m_column->addStretch(); // stays last
}

void Section::place(QWidget* widget)
{
    const bool takesSpareHeight = expands(widget, Qt::Vertical);
    if (takesSpareHeight && widget->minimumHeight() == 0)
        widget->setMinimumHeight(lowestWell); // it scrolls, and what stands around it can't
    m_column->insertWidget(m_column->count() - 1, widget, takesSpareHeight);
}

void Section::addRow(const QList<QWidget*>& atLeft, const QList<QWidget*>& atRight)
{
    auto* const row = new BreakingRow(pageMargin);
    row->setSpacing(8);
    m_column->insertLayout(m_column->count() - 1, row);
    for (QWidget* const widget : atLeft + atRight)
        row->addWidget(widget, expands(widget, Qt::Horizontal));
    row->insertStretch(int(atLeft.size()));
}

void Section::addRow(const QString& label, const QList<QWidget*>& controls)
{
    auto* const name = new Label(Label::Kind::small, label);
    name->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    name->setFixedWidth(labelWidth);
    addRow(QList<QWidget*>{name} + controls);
}

StatusLine::StatusLine(const QString& text, const QString& activity)
    : m_spinner(new Spinner(activity)), m_label(new SpokenLabel(Label::Kind::small)),
      m_reason(new SpokenLabel(Label::Kind::small))
{
    setAccessibleRole(*this, QAccessible::Grouping);
    m_spinner->setFixedSize(16, 16);
    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(6);
    row->addWidget(m_spinner, 0, Qt::AlignTop);
    auto* const column = new QVBoxLayout;
    column->setSpacing(0);
    column->addWidget(m_label);
    column->addWidget(m_reason);
    row->addLayout(column, 1);
    m_label->setAlignment(Qt::AlignLeft | Qt::AlignTop); // beside the spinner
    QSizePolicy policy = m_label->sizePolicy();
    policy.setRetainSizeWhenHidden(true); // the page stands still when there is something to say
    m_label->setSizePolicy(policy);
    say(text);
}

QString StatusLine::text() const
{
    const QString reason = m_reason->text();
    return reason.isEmpty() ? m_label->text() : m_label->text() + u'\n' + reason;
}

void StatusLine::say(const QString& text)
{
    m_label->say(text.section(u'\n', 0, 0));
    m_reason->say(text.section(u'\n', 1));
    m_spinner->hide();
}

void StatusLine::sayWhileWorking(const QString& text)
{
    say(text);
    m_spinner->show();
}

std::function<bool(const QString&)> StatusLine::sayLater()
{
    return [line = QPointer(this)](const QString& text) {
        if (!line || !line->isVisible())
            return false;
        line->say(text);
        return true;
    };
}

Page::Page(const Description& description)
    : Section(description.heading, description.sentence), m_description(description)
{
    setAccessibleRole(*this, QAccessible::Window); // else GNOME's magnifier doesn't follow the keyboard in it
    setWindowTitle(description.title);
    giveWindowKeys(*this);
    layout()->setContentsMargins(pageMargin, pageMargin, pageMargin, pageMargin);
    layout()->setSizeConstraint(QLayout::SetNoConstraint); // it wouldn't count the lines of a wrapped text
    resize(description.size);
}

void Page::present(QWidget* focus)
{
    ensurePolished();
    fitContent();
    if (focus)
        focus->setFocus();
    presentWindow(*this);
}

void Page::fitContent()
{
    constexpr int smallDisplay = 480;
    const QSize room = roomFor(*this);
    if (room.height() < std::min(smallDisplay, layout()->totalHeightForWidth(std::min(width(), room.width()))))
        tighten(*layout());
    QSize least = m_description.minimumSize.value_or(m_description.size).expandedTo(layout()->totalMinimumSize());
    least.setWidth(std::min(least.width(), room.width()));
    least.setHeight(std::max(least.height(), layout()->minimumHeightForWidth(std::max(width(), least.width()))));
    least.setHeight(std::min(least.height(), room.height())); // wells, tables and tabs then have less
    if (m_description.minimumSize)
        setMinimumSize(least);
    else
        setFixedSize(least);
}

bool Page::event(QEvent* event)
{
    const bool isHandled = Section::event(event);
    if (event->type() == QEvent::LayoutRequest || event->type() == QEvent::Resize)
        fitContent();
    else if (event->type() == QEvent::Close)
        Q_EMIT closed();
    return isHandled;
}
