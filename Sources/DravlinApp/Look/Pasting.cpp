#include "Look/Pasting.h"

#include "Clipboard/PasteboardPayload.h"
#include "Desktop/SelectedText.h"
#include "Pasteboard/Pasteboard.h"
#include "Text/Utf8.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMenu>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

QString textOf(Pasting::Source source)
{
    constexpr qint64 maximumBytes = 16 * 1024 * 1024;
    if (source == Pasting::Source::selection)
        return SelectedText::latest();
    const QString type = rawValue(ClipboardKnownPasteboardType::utf8PlainText);
    const auto contents = Pasteboard::general()->contents();
    if (!contents->itemTypes().value(0).contains(type))
        return {};
    return decodeUtf8(contents->data(0, type, maximumBytes).value_or(QByteArray())).value_or(QString());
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

// The keys and buttons by which Qt's field would ask the clipboard.
class PastingLine : public Pasting {
public:
    using Pasting::Pasting;

protected:
    bool eventFilter(QObject* field, QEvent* event) override
    {
        if (Pasting::eventFilter(field, event))
            return true;
        const auto source = wantedBy(*event);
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
    m_patience.setInterval(1s);
    connect(&m_patience, &QTimer::timeout, this, [this] {
        if (!m_typed.empty())
            typeOn();
    });
}

void Pasting::paste(Source source)
{
    const auto insert = [this](std::future<QString> read) {
        try {
            if (const QString text = read.get(); !text.isEmpty())
                m_insert(text);
        } catch (const Error<DesktopError>& error) {
            qWarning("Nothing was pasted: %s", error.what());
        }
        typeOn();
    };
    m_reading = Background::run(
        this, Background::Kind::longWait, [source](std::stop_token) { return textOf(source); }, insert);
    m_isAwaited = true;
    m_patience.start();
}

bool Pasting::eventFilter(QObject*, QEvent* event)
{
    if (m_isAwaited && event->type() == QEvent::Hide) { // a launcher that is called anew begins anew
        m_typed.clear();
        typeOn();
    }
    const bool isTyping = event->type() == QEvent::KeyPress || event->type() == QEvent::InputMethod;
    if (!m_isAwaited || (!isTyping && event->type() != QEvent::KeyRelease))
        return false;
    const bool isEscape =
        isTyping && event->type() == QEvent::KeyPress && static_cast<const QKeyEvent*>(event)->key() == Qt::Key_Escape;
    if (m_patience.isActive() && !isEscape) {
        m_typed.emplace_back(event->clone());
        return true;
    }
    if (isTyping)
        typeOn();
    return false;
}

// With the text or without it.
void Pasting::typeOn()
{
    m_reading.cancel();
    m_patience.stop();
    m_isAwaited = false;
    for (const auto& event : std::exchange(m_typed, {}))
        QCoreApplication::sendEvent(&m_field, event.get()); // another paste among them makes the rest wait again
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
    add(u"Undo"_s, QKeySequence::Undo, field.isUndoAvailable());
    add(u"Redo"_s, QKeySequence::Redo, field.isRedoAvailable());
    menu->addSeparator();
    add(u"Cut"_s, QKeySequence::Cut, isSelected && isReadable);
    add(u"Copy"_s, QKeySequence::Copy, isSelected && isReadable);
    add(u"Paste"_s, QKeySequence::Paste, true);
    add(u"Delete"_s, QKeySequence::Delete, isSelected);
    menu->addSeparator();
    add(u"Select All"_s, QKeySequence::SelectAll, !field.text().isEmpty());
    menu->popup(globalPosition);
}
