#include "Look/Controls.h"

#include "Look/AccessibleRole.h"
#include "Look/Label.h"
#include "Look/Style/Painting.h"
#include "Look/Style/Palette.h"
#include "Look/Style/Symbols.h"

#include <QAbstractItemView>
#include <QAccessible>
#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QPainter>
#include <QScrollArea>
#include <QScrollBar>
#include <QWheelEvent>

using namespace Qt::StringLiterals;

namespace {

void drawSymbol(
    QPainter& painter, const QWidget& widget, const QString& name, const QRect& place, QPalette::ColorRole role)
{
    painter.drawPixmap(place.topLeft(),
        Symbols::pixmap(name, place.width(), widget.palette().color(role), widget.devicePixelRatioF()));
}

// Return is for the window to decide on. With GTK's theme, Qt would let it press whatever has the keyboard.
template <typename Control>
class LeavesReturn : public Control {
protected:
    void keyPressEvent(QKeyEvent* event) override
    {
        if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
            event->ignore();
        else
            Control::keyPressEvent(event);
    }
};

class CheckBox : public LeavesReturn<QCheckBox> {
protected:
    void nextCheckState() override { setCheckState(checkState() == Qt::Checked ? Qt::Unchecked : Qt::Checked); }
};

class Choice : public LeavesReturn<QComboBox> {
public:
    Choice()
    {
        // Qt tells a screen reader of the items in the open list alone.
        connect(this, &QComboBox::currentIndexChanged, this, [this](int index) {
            if (!hasFocus() || view()->isVisible())
                return;
            QAccessibleEvent reached(view(), QAccessible::Focus);
            reached.setChild(index);
            QAccessible::updateAccessibility(&reached);
        });
    }

protected:
    void keyPressEvent(QKeyEvent* event) override
    {
        if (event->modifiers().testFlag(Qt::ControlModifier))
            event->ignore(); // Ctrl+Tab goes to the next tab
        else
            LeavesReturn::keyPressEvent(event);
    }
    void wheelEvent(QWheelEvent* event) override { event->ignore(); } // it scrolls the page, and chooses nothing
};

class SearchField : public TextField {
public:
    explicit SearchField(const QString& name) : TextField(name, name) { setTextMargins(side + 2, 0, 0, 0); }

protected:
    void paintEvent(QPaintEvent* event) override
    {
        TextField::paintEvent(event);
        QPainter painter(this);
        drawSymbol(painter, *this, u"magnifyingglass"_s, {7, (height() - side) / 2, side, side}, ColorRole::secondText);
    }

private:
    static constexpr int side = 16;
};

class KeyCap : public QLabel {
protected:
    void paintEvent(QPaintEvent* event) override
    {
        QPainter painter(this);
        const bool isReached = parentWidget()->hasFocus();
        Painting::plate(painter, rect(), Painting::controlRadius, palette().color(ColorRole::control),
            isReached ? palette().color(ColorRole::accent) : QColor());
        painter.end();
        QLabel::paintEvent(event);
    }
};

class Symbol : public QWidget {
public:
    enum class Ground { none, tinted };

    Symbol(const QString& name, int side, Ground ground) : m_name(name), m_ground(ground) { setFixedSize(side, side); }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        if (m_ground == Ground::tinted)
            Painting::plate(painter, rect(), 10, palette().color(ColorRole::selection));
        const int inset = m_ground == Ground::tinted ? 9 : 0;
        drawSymbol(painter, *this, m_name, rect().adjusted(inset, inset, -inset, -inset), ColorRole::accent);
    }

private:
    const QString m_name;
    const Ground m_ground;
};

}

QPushButton* Controls::button(const QString& title, std::function<void()> pressed)
{
    auto* const button = new LeavesReturn<QPushButton>;
    button->setText(verbatim(title));
    button->setAutoDefault(false); // the accent would wander with the focus
    button->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    if (pressed)
        QObject::connect(button, &QPushButton::clicked, button, std::move(pressed));
    return button;
}

QPushButton* Controls::defaultButton(const QString& title, std::function<void()> pressed)
{
    QPushButton* const accented = button(title, std::move(pressed));
    accented->setDefault(true);
    return accented;
}

QCheckBox* Controls::checkBox(const QString& title, std::function<void(bool)> toggled)
{
    auto* const box = new CheckBox;
    box->setText(verbatim(title));
    box->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    if (toggled)
        QObject::connect(box, &QCheckBox::stateChanged, box, [=](int state) { toggled(state != Qt::Unchecked); });
    return box;
}

TextField* Controls::field(const QString& name, const QString& placeholder) { return new TextField(name, placeholder); }

TextField* Controls::searchField(const QString& placeholder, std::function<void()> edited)
{
    auto* const field = new SearchField(placeholder);
    if (edited)
        QObject::connect(field, &QLineEdit::textEdited, field, std::move(edited));
    return field;
}

QComboBox* Controls::choice(const QString& name, const QStringList& items, std::function<void(int)> chosen)
{
    auto* const choice = new Choice;
    choice->setAccessibleName(name);
    choice->setAccessibleDescription(name); // on this desktop, Qt speaks the item in place of the name
    choice->addItems(items);
    choice->setMinimumWidth(std::min(choice->sizeHint().width(), 200)); // a long item doesn't widen the window
    if (chosen)
        QObject::connect(choice, &QComboBox::activated, choice, std::move(chosen));
    return choice;
}

QSlider* Controls::slider(const QString& name, int minimum, int maximum, std::function<void(int)> moved)
{
    auto* const slider = new QSlider(Qt::Horizontal);
    slider->setAccessibleName(name);
    slider->setRange(minimum, maximum);
    slider->setFocusPolicy(Qt::StrongFocus); // after a click, the arrow keys go on from there
    if (moved)
        QObject::connect(slider, &QSlider::valueChanged, slider, std::move(moved));
    return slider;
}

QTabWidget* Controls::tabs(const QString& name, const QList<Tab>& tabs)
{
    auto* const widget = new QTabWidget;
    widget->setAccessibleName(name);
    widget->setDocumentMode(true);
    widget->tabBar()->setAccessibleName(name);
    widget->tabBar()->setExpanding(true);
    widget->tabBar()->setElideMode(Qt::ElideRight); // else the last ones would lie beyond the edge of a narrow window
    for (const Tab& tab : tabs) {
        tab.content->setContentsMargins(16, 24, 16, 8);
        QWidget* const page = scrolling(tab.content);
        page->setAccessibleName(tab.title);
        widget->addTab(page, verbatim(tab.title));
    }
    return widget;
}

QWidget* Controls::keyCap(const QString& keys)
{
    auto* const cap = new KeyCap;
    cap->setText(keys);
    cap->setFont(monospacedFontOfSize(13, QFont::DemiBold));
    cap->setAlignment(Qt::AlignCenter);
    cap->setFixedSize(std::max(92, cap->fontMetrics().horizontalAdvance(keys) + 16), Painting::controlHeight);
    return cap;
}

QWidget* Controls::divider()
{
    auto* const line = new QWidget;
    line->setFixedHeight(1);
    line->setAutoFillBackground(true);
    line->setBackgroundRole(ColorRole::line);
    return line;
}

QWidget* Controls::symbol(const QString& name, int side) { return new Symbol(name, side, Symbol::Ground::none); }

QWidget* Controls::tile(const QString& symbol) { return new Symbol(symbol, 40, Symbol::Ground::tinted); }

QWidget* Controls::scrolling(QWidget* content)
{
    auto* const area = new QScrollArea;
    area->setFrameShape(QFrame::NoFrame);
    area->setWidgetResizable(true);
    area->setWidget(content);
    // Tab stops here only while there is something to scroll.
    area->setFocusPolicy(Qt::NoFocus);
    QObject::connect(area->verticalScrollBar(), &QScrollBar::rangeChanged, area,
        [area](int minimum, int maximum) { area->setFocusPolicy(maximum > minimum ? Qt::TabFocus : Qt::NoFocus); });
    // Qt would be content to show the text cursor of a field.
    QObject::connect(qApp, &QApplication::focusChanged, content, [area, content](const QWidget*, const QWidget* focus) {
        constexpr int space = 8;
        if (content->isAncestorOf(focus))
            area->ensureVisible(0, focus->mapTo(content, focus->rect().center()).y(), 0, focus->height() / 2 + space);
    });
    return area;
}

QWidget* Controls::named(const QString& name, const QList<QWidget*>& texts)
{
    auto* const group = new QWidget;
    setAccessibleRole(*group, QAccessible::Grouping);
    group->setAccessibleName(name);
    auto* const column = new QVBoxLayout(group);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    for (QWidget* const text : texts)
        column->addWidget(text);
    return group;
}
