#include "Look/Pasting.h"

#include "Desktop/SelectedText.h"
#include "Look/Composing.h"
#include "Look/TakesText.h"
#include "Pasteboard/CopiedText.h"
#include "Text/Utf8.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMenu>
#include <QPointer>
#include <QWindow>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

QString textOf(Pasting::Source source)
{
    constexpr qint64 maximumBytes = 16 * 1024 * 1024;
    if (source == Pasting::Source::selection)
        return SelectedText::latest();
    const auto clipboard = Pasteboard::general();
    QByteArray text = clipboard->textAtOnce(maximumBytes).value_or(QByteArray());
    if (text.isEmpty())
        text = copiedText(*clipboard->contents(), maximumBytes, TextPlace::field).value_or(QByteArray());
    return decodeUtf8(text).value_or(QString::fromUtf8(text)); // most of one that is damaged can still be read
}

// Else undoing a paste would take along what was typed around it. Qt begins a step wherever the cursor moves.
void beginUndoStep(QLineEdit& field)
{
    if (field.hasSelectedText())
        return; // replacing it is a step of its own
    const int position = field.cursorPosition();
    field.setCursorPosition(0);
    field.setCursorPosition(position);
}

bool isKey(const QEvent& event, std::initializer_list<int> keys)
{
    return std::ranges::find(keys, static_cast<const QKeyEvent&>(event).key()) != keys.end();
}

// Whatever that begins comes behind the text: a letter, a line, saving all of it, or closing the window.
bool beginsSomething(const QEvent& event)
{
    switch (event.type()) {
    case QEvent::KeyPress:
        return !isKey(event, {Qt::Key_Shift, Qt::Key_Control, Qt::Key_Alt, Qt::Key_AltGr, Qt::Key_Meta});
    case QEvent::InputMethod:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::Close:
        return true;
    default:
        return false;
    }
}

bool followsSomething(const QEvent& event)
{
    constexpr QEvent::Type types[] = {
        QEvent::KeyPress, QEvent::KeyRelease, QEvent::MouseMove, QEvent::MouseButtonRelease};
    return std::ranges::find(types, event.type()) != std::end(types);
}

// Whoever does that has finished the text, and may save it next.
bool leavesField(const QEvent& event)
{
    return event.type() == QEvent::MouseButtonPress
        || (event.type() == QEvent::KeyPress
            && isKey(event, {Qt::Key_Tab, Qt::Key_Backtab, Qt::Key_Return, Qt::Key_Enter}));
}

bool isFieldLeft(const std::vector<std::unique_ptr<QEvent>>& typed)
{
    return std::ranges::any_of(typed, [](const auto& event) { return leavesField(*event); });
}

bool isComposed(const QEvent& event) { return event.type() == QEvent::InputMethod; }

// Whether a syllable may still be composed behind all that.
bool endsComposing(const std::vector<std::unique_ptr<QEvent>>& typed)
{
    const auto begins = [](const auto& event) { return beginsSomething(*event); };
    const auto latest = std::find_if(typed.rbegin(), typed.rend(), begins);
    return latest != typed.rend() && isComposed(**latest);
}

// In Qt 6.4, the mouse's next event takes the place of the one before it along, also in a copy. One that comes at the
// same place parts the two.
std::unique_ptr<QEvent> copyOf(const QEvent& event)
{
    std::unique_ptr<QEvent> copy(event.clone());
    if (const auto* const mouse = dynamic_cast<const QMouseEvent*>(&event))
        QMouseEvent(mouse->type(), mouse->position(), mouse->scenePosition(), mouse->globalPosition(), mouse->button(),
            mouse->buttons(), mouse->modifiers(), mouse->pointingDevice());
    return copy;
}

// The keys and buttons by which Qt's field would ask the clipboard.
class PastingLine : public Pasting {
public:
    using Pasting::Pasting;

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override
    {
        if (Pasting::eventFilter(receiver, event))
            return true;
        const auto source = receiver == parent() ? wantedBy(*event) : std::nullopt;
        if (source)
            paste(*source);
        return source.has_value();
    }

private:
    static std::optional<Source> wantedBy(const QEvent& event)
    {
        if (event.type() == QEvent::MouseButtonRelease
            && static_cast<const QMouseEvent&>(event).button() == Qt::MiddleButton)
            return Source::selection;
        if (event.type() != QEvent::KeyPress || !static_cast<const QKeyEvent&>(event).matches(QKeySequence::Paste))
            return std::nullopt;
        const auto chord = static_cast<const QKeyEvent&>(event).keyCombination();
        return chord == (Qt::CTRL | Qt::SHIFT | Qt::Key_Insert) ? Source::selection : Source::clipboard;
    }
};

}

Pasting::Pasting(QWidget& field, std::function<void(const QString&)> insert)
    : QObject(&field), m_field(field), m_insert(std::move(insert))
{
    field.installEventFilter(this);
    m_patience.setSingleShot(true);
    connect(&m_patience, &QTimer::timeout, this, [this] {
        if (m_awaited == Awaited::syllable || (!m_typed.empty() && !isFieldLeft(m_typed)))
            typeOn();
    });
}

void Pasting::paste(Source source)
{
    if (!takesText(m_field))
        return;
    Composing::finish(m_field); // else the text would come before the word that is still being composed
    const auto insert = [this](std::future<QString> read) {
        try {
            if (const QString text = read.get(); !text.isEmpty() && takesText(m_field))
                m_insert(text);
        } catch (const Error<DesktopError>& error) {
            qWarning("Nothing was pasted: %s", error.what());
        }
        typeOnBehindSyllable();
    };
    m_reading = Background::run(
        this, Background::Kind::longWait, [source](std::stop_token) { return textOf(source); }, insert);
    m_awaited = Awaited::text;
    m_patience.start(1s);
    if (QWindow* const window = m_field.window()->windowHandle()) // where all keys and clicks come first
        window->installEventFilter(this);
}

bool Pasting::eventFilter(QObject* receiver, QEvent* event)
{
    if (m_awaited == Awaited::nothing)
        return false;
    const bool isPress = event->type() == QEvent::KeyPress;
    const bool isEscape = isPress && isKey(*event, {Qt::Key_Escape});
    const bool isPanel = m_field.window()->windowType() == Qt::Tool; // which goes at once, and begins anew
    // Before it has come. What was typed before it stays.
    const bool isTakenBack = isPress && m_typed.empty() && static_cast<QKeyEvent*>(event)->matches(QKeySequence::Undo);
    if ((receiver == &m_field && event->type() == QEvent::Hide) || (isEscape && isPanel) || isTakenBack) {
        m_typed.clear();
        typeOn();
        return isTakenBack;
    }
    if (!beginsSomething(*event) && (m_typed.empty() || !followsSomething(*event)))
        return false;
    if (m_typed.empty() && !m_patience.isActive() && !leavesField(*event)) {
        typeOn();
        return false;
    }
    // Who quits closes the window until it has gone, and hears of no text meanwhile.
    const auto closes = [](const auto& typed) { return typed->type() == QEvent::Close; };
    const bool isClosedAgain = event->type() == QEvent::Close && std::ranges::any_of(m_typed, closes);
    if (isClosedAgain) {
        typeOn();
        return true;
    }
    // An input method hears of keys alone. What it holds belongs to the field before the click.
    const bool isKeyOrComposed = isPress || isComposed(*event);
    if (beginsSomething(*event) && !isKeyOrComposed && endsComposing(m_typed))
        QGuiApplication::inputMethod()->commit();
    if (isComposed(*event)) // now, since the user may be back from another program when the field gets it
        Composing::correct(static_cast<QInputMethodEvent&>(*event), m_field);
    m_typed.push_back(copyOf(*event));
    if (m_awaited == Awaited::syllable)
        typeOnBehindSyllable();
    return true;
}

// An input method begins anew wherever the keyboard goes to another field. Whoever composes a syllable for that field
// by now would get it in two halves, so they finish it first, with any other key or by a pause.
void Pasting::typeOnBehindSyllable()
{
    if (!endsComposing(m_typed) || !isFieldLeft(m_typed))
        return typeOn();
    m_awaited = Awaited::syllable;
    m_patience.start(500ms);
}

// With the text or without it. Each key goes to whatever has the keyboard by then.
void Pasting::typeOn()
{
    if (isFieldLeft(m_typed) && endsComposing(m_typed))
        QGuiApplication::inputMethod()->commit(); // for the next field: else it would stay in this one, too, or be lost
    m_reading.cancel();
    m_patience.stop();
    m_awaited = Awaited::nothing;
    const QPointer<QWidget> window = m_field.window();
    if (window->windowHandle())
        window->windowHandle()->removeEventFilter(this);
    for (const auto& event : std::exchange(m_typed, {})) { // another paste among them makes the rest wait again
        if (!window || !window->windowHandle())
            return;
        QWidget* const focused = window->focusWidget();
        const bool isForField = event->type() == QEvent::InputMethod && focused;
        QCoreApplication::sendEvent(isForField ? static_cast<QObject*>(focused) : window->windowHandle(), event.get());
    }
}

void pasteInBackground(QLineEdit& field, const std::function<void(const QString&)>& insert)
{
    new PastingLine(field, [&field, insert](const QString& text) {
        beginUndoStep(field);
        insert(text);
        beginUndoStep(field);
    });
}

void showEditMenu(QLineEdit& field, const QPoint& globalPosition)
{
    auto* const menu = new QMenu(&field);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    const auto add = [&](const QString& title, QKeySequence::StandardKey standardKey, bool isEnabled) {
        const QKeySequence keys(standardKey);
        const auto press = [&field, chord = keys[0]] {
            QKeyEvent event(QEvent::KeyPress, chord.key(), chord.keyboardModifiers());
            QCoreApplication::sendEvent(&field, &event);
        };
        menu->addAction(title + u'\t' + keys.toString(QKeySequence::NativeText), press)->setEnabled(isEnabled);
    };
    const bool isSelected = field.hasSelectedText();
    const bool isReadable = field.echoMode() == QLineEdit::Normal;
    const bool isEditable = takesText(field);
    add(u"Undo"_s, QKeySequence::Undo, field.isUndoAvailable());
    add(u"Redo"_s, QKeySequence::Redo, field.isRedoAvailable());
    menu->addSeparator();
    add(u"Cut"_s, QKeySequence::Cut, isSelected && isReadable && isEditable);
    add(u"Copy"_s, QKeySequence::Copy, isSelected && isReadable);
    add(u"Paste"_s, QKeySequence::Paste, isEditable);
    add(u"Delete"_s, QKeySequence::Delete, isSelected && isEditable);
    menu->addSeparator();
    add(u"Select All"_s, QKeySequence::SelectAll, !field.text().isEmpty());
    menu->popup(globalPosition);
}
