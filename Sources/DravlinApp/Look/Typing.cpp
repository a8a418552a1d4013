#include "Look/Typing.h"

#include "Desktop/OwnWindows.h"
#include "Look/TextWell.h"
#include "Look/Windows.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>

namespace {

bool writes(const QKeyEvent& key)
{
    if (key.modifiers().testAnyFlags(Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier))
        return key.matches(QKeySequence::Paste);
    const bool isAccent = key.key() >= Qt::Key_Dead_Grave && key.key() <= Qt::Key_Dead_Longsolidusoverlay;
    return isAccent || (!key.text().isEmpty() && key.text().front().isPrint());
}

// Hears of the keys that nothing on the page had a use for.
class Typing : public QObject {
public:
    explicit Typing(QWidget& field) : QObject(&field), m_field(field)
    {
        field.window()->installEventFilter(this);
        // Whoever has copied is done with the text. A key that is pressed anew could come behind the next one.
        const QClipboard* const clipboard = QGuiApplication::clipboard();
        connect(clipboard, &QClipboard::dataChanged, this, [this, clipboard] {
            if (clipboard->ownsClipboard() && qobject_cast<TextWell*>(m_field.window()->focusWidget()))
                m_field.setFocus();
        });
    }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() != QEvent::KeyPress || m_field.hasFocus() || !m_field.isEnabled())
            return false;
        const auto& key = *static_cast<const QKeyEvent*>(event);
        if (!writes(key))
            return false;
        m_field.setFocus();
        pressAnew(desktopWindow(*m_field.window()), key);
        return true;
    }

private:
    QWidget& m_field;
};

}

void leadTypingTo(QWidget& field) { new Typing(field); }
