#include "Look/Dialog.h"

#include "Desktop/OwnWindows.h"
#include "Look/Controls.h"
#include "Look/TextWell.h"
#include "Look/WindowKeys.h"
#include "Look/Windows.h"

#include <QBoxLayout>
#include <QGuiApplication>
#include <QWindow>

using namespace Qt::StringLiterals;

namespace {

constexpr int margin = 20;
constexpr int buttonGap = 18;
constexpr int lowestWell = 60;
constexpr int scrollBarRoom = 12;
constexpr int smallestButtonWidth = 76;
constexpr Qt::WindowFlags frame =
    Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint | Qt::WindowStaysOnTopHint;

// Else a click on the owner would cover it.
void keepInFront(const QWidget& owner, const QWidget& window)
{
    if (QGuiApplication::platformName() != u"xcb")
        return;
    try {
        keepInFrontOf(desktopWindow(owner), desktopWindow(window));
    } catch (const Error<DesktopError>& error) {
        qWarning("A question may get out of sight: %s", error.what());
    }
}

// A dialog that has answered is about to be deleted, and would take the next one along.
QWidget* lastingWindow(QWidget* owner)
{
    QWidget* const window = owner ? owner->window() : nullptr;
    return qobject_cast<Dialog*>(window) && window->isHidden() ? window->parentWidget() : window;
}

}

Dialog::Dialog(QWidget* owner, const QString& title, Bond bond)
    : QDialog(lastingWindow(owner), frame), m_bond(bond), m_content(new QWidget), m_buttonRow(new QHBoxLayout)
{
    if (bond == Bond::none)
        setWindowFlag(Qt::WindowStaysOnTopHint, false); // the user may want to see another window meanwhile
    setWindowTitle(title);
    setAccessibleName(title); // a screen reader goes on with the texts
    setAttribute(Qt::WA_DeleteOnClose);
    giveWindowKeys(*this);

    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(margin, margin, margin, margin);
    column->setSpacing(buttonGap);
    QWidget* const scrolling = Controls::scrolling(m_content);
    scrolling->setAccessibleName(title);
    column->addWidget(scrolling);
    column->addLayout(m_buttonRow);
    m_buttonRow->setSpacing(8);
    m_buttonRow->addStretch();
}

void Dialog::setContent(QLayout* content)
{
    content->setContentsMargins(0, 0, 0, 0);
    m_content->setLayout(content);
}

QPushButton* Dialog::addButton(const QString& title, const Action& action)
{
    QPushButton* const button = Controls::button(title, action ? action : Action([this] { reject(); }));
    const bool isFirst = !findChild<QPushButton*>({}, Qt::FindDirectChildrenOnly);
    m_buttonRow->addWidget(button);
    button->setDefault(isFirst);
    button->setMinimumWidth(std::max(smallestButtonWidth, button->sizeHint().width()));
    return button;
}

QSize Dialog::sizeAround(int width)
{
    ensurePolished();
    const QSize buttons = m_buttonRow->sizeHint();
    const int fullWidth = std::max({width, m_content->minimumSizeHint().width(), buttons.width()});
    const int height = m_content->layout()->totalHeightForWidth(fullWidth);
    return QSize(fullWidth, height + buttonGap + buttons.height()).grownBy({margin, margin, margin, margin});
}

void Dialog::present(int width, Action cancelled)
{
    m_answer = std::move(cancelled);
    const QSize room = roomFor(*this).boundedTo(maximumSize());
    if (const int excess = sizeAround(width).height() - room.height(); excess > 0) {
        for (TextWell* const well : m_content->findChildren<TextWell*>())
            well->setFixedHeight(std::max(lowestWell, well->minimumHeight() - excess));
        m_content->layout()->activate(); // else it would go by the heights before
    }
    if (sizeAround(width).height() > room.height())
        m_content->layout()->setContentsMargins(0, 0, scrollBarRoom, 0);
    setFixedSize(sizeAround(width).boundedTo(room));
    // An owner that is shown later must be able to call the question off. Qt gives the keyboard to every modal dialog.
    const bool isOwnerSeen = parentWidget() && parentWidget()->isVisible();
    const bool isLoose = m_bond == Bond::loose;
    const bool isModal = !outlastsOwner() && isOwnerSeen && !testAttribute(Qt::WA_ShowWithoutActivating);
    setWindowModality(isModal ? Qt::WindowModal : Qt::NonModal);
    create(); // winId() would do so too, and give each neighbour in the owner a window of its own
    standAlone(desktopWindow(*this)); // it may outlast its owner
    if (outlastsOwner() || !isOwnerSeen) // a modal dialog would keep the keys from all others of the same owner
        windowHandle()->setTransientParent(nullptr);
    if (!focusWidget())
        focusNextChild();
    presentWindow(*this);
    if (isLoose && isOwnerSeen)
        keepInFront(*parentWidget(), *this);
    if (isLoose && parentWidget())
        parentWidget()->installEventFilter(this);
}

// Most window managers forget about a loose dialog when its owner hides, and cover it when that comes back. Xfwm
// doesn't forget, and would keep the keyboard from it.
bool Dialog::eventFilter(QObject* watched, QEvent* event)
{
    if (watched == parentWidget() && event->type() == QEvent::Hide)
        standAlone(desktopWindow(*this));
    else if (watched == parentWidget() && event->type() == QEvent::WindowActivate)
        keepInFront(*parentWidget(), *this);
    return QDialog::eventFilter(watched, event);
}

void Dialog::answer(Action action)
{
    if (m_isAnswered)
        return;
    m_answer = std::move(action);
    accept();
}

void Dialog::done(int result)
{
    if (std::exchange(m_isAnswered, true))
        return;
    const Action action = std::move(m_answer);
    for (Dialog* const above : findChildren<Dialog*>(Qt::FindDirectChildrenOnly))
        above->reject();
    QDialog::done(result);
    if (action)
        action();
}
