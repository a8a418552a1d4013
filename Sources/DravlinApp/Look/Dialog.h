#pragma once

#include <QDialog>

#include <functional>

class QHBoxLayout;
class QPushButton;

// What alerts and forms share. A dialog opens and answers later, once. It stays above the panel, and deletes itself
// when it has answered. It ends without an answer when its owner does.
//
// Escape, the close box and reject() cancel it.
class Dialog : public QDialog {
    Q_OBJECT

public:
    using Action = std::function<void()>;

    // What it has to do with its owner.
    enum class Bond {
        close, // keeps the keys and the pointer from it, and is cancelled when it hides
        loose, // leaves it both, and stays open when it hides; else it stays in front of it
        none // a window of its own, that only ends with it
    };

    void done(int result) override;
    bool outlastsOwner() const { return m_bond != Bond::close; }

protected:
    // The owner is any widget of the window that asks, or null.
    Dialog(QWidget* owner, const QString& title, Bond bond = Bond::close);

    // Before the buttons, so that Tab goes through it first. Where it has too little room, text wells shrink, and then
    // all of it scrolls. The buttons stay in sight.
    void setContent(QLayout* content);
    // The first one is the default. Without an action it cancels.
    QPushButton* addButton(const QString& title, const Action& action);
    // With content of that width, or wider if something in it needs that.
    void present(int width, Action cancelled);
    // Closes, and then acts.
    void answer(Action action);
    bool eventFilter(QObject* watched, QEvent* event) override;

    QHBoxLayout& buttonRow() const { return *m_buttonRow; }

private:
    // Dialogs open through present(), and never in an event loop of their own.
    using QDialog::exec;
    using QDialog::open;

    QSize sizeAround(int width);

    const Bond m_bond;
    QWidget* const m_content;
    QHBoxLayout* const m_buttonRow;
    Action m_answer;
    bool m_isAnswered = false;
};
