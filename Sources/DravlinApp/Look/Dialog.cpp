#include "Look/Dialog.h"

#include "Look/Label.h"
#include "Look/Presenting.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QPushButton>

using namespace Qt::StringLiterals;

namespace {

constexpr int margin = 20;
constexpr int smallestButtonWidth = 76;

}

Dialog::Dialog(QWidget* owner, const QString& title, const QString& text)
    : QDialog(owner ? owner->window() : nullptr, Qt::Dialog | Qt::WindowStaysOnTopHint), m_buttonRow(new QHBoxLayout)
{
    setWindowTitle(u"Dravlin"_s);
    setAccessibleName(title);
    setAccessibleDescription(text);
    setAttribute(Qt::WA_DeleteOnClose);

    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(margin, margin, margin, margin);
    column->setSpacing(18);
    column->addLayout(m_buttonRow);
    m_buttonRow->setSpacing(8);
    m_buttonRow->addStretch();
}

QPushButton* Dialog::addButton(const QString& title, const Action& action)
{
    auto* const button = new QPushButton(verbatim(title));
    button->setAutoDefault(false); // the accent would wander with the focus
    m_buttonRow->addWidget(button);
    button->setMinimumWidth(std::max(smallestButtonWidth, button->sizeHint().width()));
    if (!m_defaultButton) {
        m_defaultButton = button;
        button->setDefault(true);
    }
    if (action)
        connect(button, &QPushButton::clicked, this, action);
    else
        connect(button, &QPushButton::clicked, this, &QDialog::reject);
    return button;
}

void Dialog::present(QLayout* content, int width, Action cancelled)
{
    m_answer = std::move(cancelled);
    static_cast<QVBoxLayout*>(layout())->insertLayout(0, content);
    // Tab goes through the content first, though the buttons were there before it.
    for (QPushButton* const button : findChildren<QPushButton*>(Qt::FindDirectChildrenOnly))
        setTabOrder(previousInFocusChain(), button);

    ensurePolished();
    const int fullWidth = std::max(width + 2 * margin, layout()->totalMinimumSize().width());
    setFixedSize(fullWidth, hasHeightForWidth() ? heightForWidth(fullWidth) : sizeHint().height());
    // An owner that comes later, such as the panel over a workflow's question, must be able to call it off.
    setWindowModality(parentWidget() && parentWidget()->isVisible() ? Qt::WindowModal : Qt::NonModal);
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
    for (Dialog* const above : findChildren<Dialog*>(Qt::FindDirectChildrenOnly))
        above->reject();
    QDialog::done(result);
    if (action)
        action();
}

void Dialog::keyPressEvent(QKeyEvent* event)
{
    if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter)
        return QDialog::keyPressEvent(event);
    // The key that opened the question may still be down.
    if (event->isAutoRepeat())
        return;
    // Whoever went to Cancel and presses Return doesn't mean Delete.
    auto* const focused = qobject_cast<QPushButton*>(focusWidget());
    (focused ? focused : m_defaultButton)->click();
}
