#include "Look/WindowKeys.h"

#include "Look/Repeats.h"

#include <QKeyEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QTextEdit>

namespace {

QPushButton* defaultButton(const QWidget& window)
{
    for (QPushButton* const button : window.findChildren<QPushButton*>()) {
        if (button->isDefault() && button->isVisible() && button->window() == &window)
            return button;
    }
    return nullptr;
}

// Whoever has written a title presses Return to go on with the text, as in a letter. In an empty form it may be the key
// that opened it, pressed once too often.
QTextEdit* unwrittenText(const QWidget& window)
{
    const QList<QLineEdit*> fields = window.findChildren<QLineEdit*>();
    if (!fields.contains(window.focusWidget()) || std::ranges::all_of(fields, &QString::isEmpty, &QLineEdit::text))
        return nullptr;
    const QList<QTextEdit*> texts = window.findChildren<QTextEdit*>();
    const auto found = std::ranges::find_if(texts, [&window](const QTextEdit* text) {
        const bool canBeWritten = text->isVisibleTo(&window) && text->isEnabled() && !text->isReadOnly();
        return canBeWritten && text->document()->isEmpty();
    });
    return found == texts.end() ? nullptr : *found;
}

void press(QWidget& window, const QKeyEvent& key)
{
    if (key.key() == Qt::Key_Escape) {
        window.close();
        return;
    }
    const bool isForDefault = key.modifiers().testFlag(Qt::ControlModifier);
    if (QTextEdit* const text = isForDefault ? nullptr : unwrittenText(window)) {
        dropRepeats(); // which would begin new lines there
        return text->setFocus();
    }
    // Whoever went to Cancel and presses Return doesn't mean Delete.
    auto* button = qobject_cast<QPushButton*>(window.focusWidget());
    if (!button || isForDefault)
        button = defaultButton(window);
    if (button)
        button->click();
}

class WindowKeys : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject* window, QEvent* event) override
    {
        if (event->type() != QEvent::KeyPress && event->type() != QEvent::KeyRelease)
            return false;
        const QKeyEvent& key = *static_cast<const QKeyEvent*>(event);
        if (key.key() != Qt::Key_Return && key.key() != Qt::Key_Enter && key.key() != Qt::Key_Escape)
            return false;
        if (event->type() == QEvent::KeyPress)
            press(*static_cast<QWidget*>(window), key);
        return true;
    }
};

}

void giveWindowKeys(QWidget& window) { window.installEventFilter(new WindowKeys(&window)); }
