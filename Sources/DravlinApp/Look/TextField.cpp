#include "Look/TextField.h"

#include "Look/Composing.h"
#include "Look/Pasting.h"
#include "Text/Characters.h"

#include <QClipboard>
#include <QContextMenuEvent>
#include <QGuiApplication>
#include <QLocale>

using namespace Qt::StringLiterals;

namespace {

// One that waits for its letter, and is no text before: else a search for "café" would find nothing for a moment.
bool isAccent(const QString& composed)
{
    return composed.size() == 1 && (composed.front().category() == QChar::Symbol_Modifier || composed == u"~"_s);
}

}

TextField::TextField(const QString& name, const QString& placeholder)
{
    setAccessibleName(name);
    setPlaceholderText(placeholder);
    setMaxLength(std::numeric_limits<int>::max()); // else a long text is cut in silence
    pasteInBackground(*this, [this](const QString& text) { insert(text); });
    connect(this, &QLineEdit::textChanged, this, &TextField::changed);
    // The cursor goes on until it stands beside the sign, and so does what it selects.
    connect(this, &QLineEdit::cursorPositionChanged, this, [this](int former, int now) {
        if (isWithinSign(now))
            cursorForward(hasSelectedText(), former < now ? 1 : -1);
    });
}

void TextField::setText(const QString& text)
{
    finishComposing();
    m_longTexts.clear();
    QLineEdit::setText(shown(text));
}

void TextField::replaceText(const QString& text)
{
    const QString replacement = text; // which may follow what stands here
    finishComposing();
    selectAll();
    insert(replacement);
}

void TextField::clear()
{
    finishComposing();
    QLineEdit::clear();
}

QString TextField::shown(const QString& text)
{
    constexpr qsizetype longest = 10'000;
    constexpr qsizetype beginning = 24;
    if (text.size() <= longest)
        return text;
    // The marks around it are invisible. They keep its words apart from Arabic text beside it, and from the same words
    // where somebody types them.
    constexpr QChar begin(0x2068), joiner(0x2060), end(0x2069);
    QString sign = begin + Characters::first(text, beginning).simplified() + u"… ("_s
        + QLocale(QLocale::English).toString(Characters::count(text)) + " characters)"_L1 + end;
    while (m_longTexts.value(sign, text) != text)
        sign.insert(1, joiner); // which is invisible too
    m_longTexts[sign] = text;
    return sign;
}

QString TextField::inFull(QString shown) const
{
    for (const auto& [sign, text] : m_longTexts.asKeyValueRange())
        shown.replace(sign, text);
    return shown;
}

bool TextField::isWithinSign(int position) const
{
    const QString shown = QLineEdit::text();
    return position > 0 && std::ranges::any_of(m_longTexts.keys(), [&](const QString& sign) {
        const qsizetype start = shown.lastIndexOf(sign, position - 1);
        return start >= 0 && position < start + sign.size();
    });
}

void TextField::keyPressEvent(QKeyEvent* event)
{
    const bool cuts = event->matches(QKeySequence::Cut) && !isReadOnly();
    if ((cuts || event->matches(QKeySequence::Copy)) && hasSelectedText() && echoMode() == Normal) {
        QGuiApplication::clipboard()->setText(selectedText());
        if (cuts)
            del();
        return;
    }
    const bool takesOneLetter = !hasSelectedText() && !event->modifiers().testFlag(Qt::ControlModifier);
    if (takesOneLetter && event->key() == Qt::Key_Backspace && isWithinSign(cursorPosition() - 1))
        cursorBackward(true); // which selects the whole sign
    else if (takesOneLetter && event->key() == Qt::Key_Delete && isWithinSign(cursorPosition() + 1))
        cursorForward(true);
    QLineEdit::keyPressEvent(event);
}

void TextField::contextMenuEvent(QContextMenuEvent* event) { showEditMenu(*this, event->globalPos()); }

void TextField::finishComposing()
{
    Composing::finish(*this);
    m_composed.clear(); // also where the input method has died
}

void TextField::inputMethodEvent(QInputMethodEvent* event)
{
    Composing::correct(*event, *this);
    const QString& composed = event->preeditString();
    const QString before = std::exchange(m_composed, isAccent(composed) ? QString() : composed);
    QLineEdit::inputMethodEvent(event);
    if (m_composed != before) {
        Q_EMIT textEdited(text());
        Q_EMIT changed();
    }
}
