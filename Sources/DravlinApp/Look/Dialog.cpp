#include "Look/Dialog.h"

#include "Look/Controls.h"
#include "Look/Windows.h"

#include <QBoxLayout>

using namespace Qt::StringLiterals;

namespace {

constexpr int margin = 20;
constexpr int smallestButtonWidth = 76;
constexpr Qt::WindowFlags frame =
    Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint | Qt::WindowStaysOnTopHint;

// A dialog that has answered is about to be deleted, and would take the next one along.
QWidget* lastingWindow(QWidget* owner)
{
    QWidget* const window = owner ? owner->window() : nullptr;
    return qobject_cast<Dialog*>(window) && window->isHidden() ? window->parentWidget() : window;
}

}

Dialog::Dialog(QWidget* owner, const QString& title, const QString& text)
    : QDialog(lastingWindow(owner), frame), m_buttonRow(new QHBoxLayout)
{
    setWindowTitle(u"Dravlin"_s);
    setAccessibleName(title);
    setAccessibleDescription(text);
    setAttribute(Qt::WA_DeleteOnClose);
    giveWindowKeys(*this);

    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(margin, margin, margin, margin);
    column->setSpacing(18);
    column->addLayout(m_buttonRow);
    m_buttonRow->setSpacing(8);
    m_buttonRow->addStretch();
}

void Dialog::setContent(QLayout* content) { static_cast<QVBoxLayout*>(layout())->insertLayout(0, content); }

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
    const int fullWidth = std::max(width + 2 * margin, layout()->totalMinimumSize().width());
    return {fullWidth, hasHeightForWidth() ? heightForWidth(fullWidth) : sizeHint().height()};
}

void Dialog::present(int width, Action cancelled)
{
    m_answer = std::move(cancelled);
    setFixedSize(sizeAround(width));
    // An owner that is shown later, such as the panel during a workflow, must be able to call the question off. Qt
    // gives the keyboard to every modal dialog.
    const bool isModal = parentWidget() && parentWidget()->isVisible() && !testAttribute(Qt::WA_ShowWithoutActivating);
    setWindowModality(isModal ? Qt::WindowModal : Qt::NonModal);
    focusNextChild();
    presentWindow(*this);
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
    const auto returnKeyboard = keyboardReturn(*this);
    for (Dialog* const above : findChildren<Dialog*>(Qt::FindDirectChildrenOnly))
        above->reject();
    QDialog::done(result);
    returnKeyboard();
    if (action)
        action();
}
