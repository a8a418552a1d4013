#include "Look/TextWell.h"

#include "Clipboard/ClipboardCapturePolicy.h"
#include "Look/Composing.h"
#include "Look/Style/Palette.h"
#include "Pasteboard/CopiedFormats.h"
#include "Text/BoundedText.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QMimeData>
#include <QScrollBar>
#include <QTextBlock>

#include <unicode/uchar.h>
#include <unicode/utf16.h>

using namespace Qt::StringLiterals;

namespace {

QString withLineFeeds(QString text) { return text.replace(QChar::ParagraphSeparator, u'\n'); }

// Qt looks for the end of a word anew for each line that it fills, which takes minutes for a model that has got stuck
// on one letter.
QTextOption::WrapMode wrapModeFor(const QString& text)
{
    constexpr qsizetype longestWord = 10'000;
    qsizetype length = 0;
    for (const QChar character : text) {
        length = character == u' ' || character == u'\n' ? 0 : length + 1;
        if (length > longestWord)
            return QTextOption::WrapAnywhere;
    }
    return QTextOption::WrapAtWordBoundaryOrAnywhere;
}

// Nothing for what is dropped here. Doesn't ask the program that copied.
std::optional<Pasting::Source> pastedFrom(const QMimeData* data)
{
    const QClipboard& clipboard = *QGuiApplication::clipboard();
    if (data == clipboard.mimeData(QClipboard::Clipboard))
        return Pasting::Source::clipboard;
    return data == clipboard.mimeData(QClipboard::Selection) ? std::optional(Pasting::Source::selection) : std::nullopt;
}

// A model may send megabytes, and Qt would lay them all out before any window moves again. An emoji takes it as long as
// hundreds of letters, since it unpacks a picture for each.
QString firstPart(const QString& text)
{
    constexpr qsizetype mostBytes = 128 * 1024;
    constexpr int mostEmoji = 1'000;
    const QString start = boundedText(text, mostBytes);
    qsizetype end = 0;
    for (int emoji = 0; end < start.size();) {
        qsizetype next = end;
        char32_t character = 0;
        U16_NEXT(start.utf16(), next, start.size(), character);
        emoji += u_hasBinaryProperty(UChar32(character), UCHAR_EMOJI_PRESENTATION);
        if (emoji > mostEmoji)
            break;
        end = next;
    }
    return end == text.size() ? text : start.first(end) + u"\n\n… There is more. A copy has all of it."_s;
}

}

TextWell::TextWell(const QString& name, Kind kind, const QString& text)
    : m_pasting(*this, std::bind_front(&TextWell::insertInOneStep, this)), m_kind(kind)
{
    setAccessibleName(name);
    setAcceptRichText(false);
    setTabChangesFocus(true);
    const bool isForReading = kind == Kind::draft || kind == Kind::readOnly;
    setFont(kind == Kind::code ? monospacedFontOfSize(13) : fontOfSize(isForReading ? 14 : 13));
    document()->setDocumentMargin(isForReading ? 11 : 5);
    if (kind == Kind::readOnly) {
        setReadOnly(true);
        setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
    }
    setText(text);
}

QString TextWell::text() const
{
    const QTextCursor cursor = textCursor();
    const QString composed = cursor.block().layout()->preeditAreaText(); // which an input method still holds
    if (m_kind == Kind::readOnly || (!document()->isModified() && composed.isEmpty()))
        return m_given;
    // The document knows only one kind of line break.
    return withLineFeeds(document()->toRawText().insert(cursor.position(), composed));
}

void TextWell::setText(const QString& text)
{
    Composing::finish(*this);
    m_given = text;
    m_speakers.clear();
    layOut(m_kind == Kind::readOnly ? firstPart(text) : text);
}

void TextWell::layOut(const QString& text)
{
    setCurrentCharFormat({}); // the cursor may stand in a speaker's name
    clear(); // else the text before would be laid out once more
    setWordWrapMode(wrapModeFor(text));
    setPlainText(text);

    setUndoRedoEnabled(false);
    QTextBlockFormat airy;
    airy.setLineHeight(4, QTextBlockFormat::LineDistanceHeight);
    QTextCursor all(document());
    all.select(QTextCursor::Document);
    all.mergeBlockFormat(airy);
    setUndoRedoEnabled(true);
    document()->setModified(false);
}

void TextWell::replaceText(const QString& text)
{
    Composing::finish(*this);
    setWordWrapMode(wrapModeFor(text));
    selectAll();
    insertInOneStep(text);
}

void TextWell::setPassages(const QList<Passage>& passages)
{
    QStringList turns;
    setText({});
    qsizetype position = 0;
    for (const Passage& passage : passages) {
        const QString text = QString(passage.text).replace("\r\n"_L1, "\n"_L1), head = passage.speaker + u'\n';
        m_given += (m_given.isEmpty() ? QString() : u"\n\n"_s) + head + text;
        turns.append(head + firstPart(text));
        m_speakers.append({int(position), passage.voice});
        position += turns.last().size() + 2;
    }
    layOut(turns.join("\n\n"_L1));
    markSpeakers();
    moveCursor(QTextCursor::End);
    verticalScrollBar()->triggerAction(QScrollBar::SliderToMaximum); // the cursor leaves out the margin
}

void TextWell::resizeEvent(QResizeEvent* event)
{
    const QScrollBar& bar = *verticalScrollBar();
    const bool showsLastWords = !m_speakers.isEmpty() && bar.value() == bar.maximum();
    QTextEdit::resizeEvent(event);
    if (showsLastWords)
        verticalScrollBar()->triggerAction(QScrollBar::SliderToMaximum);
}

void TextWell::markSpeakers()
{
    for (const auto& [position, voice] : m_speakers) {
        QTextCharFormat format;
        format.setFontWeight(QFont::DemiBold);
        if (voice == Passage::Voice::other)
            format.setForeground(palette().brush(ColorRole::accent));
        QTextCursor name(document()->findBlock(position));
        name.movePosition(QTextCursor::EndOfBlock, QTextCursor::KeepAnchor);
        name.setCharFormat(format);
    }
}

void TextWell::keyPressEvent(QKeyEvent* event)
{
    if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter)
        return QTextEdit::keyPressEvent(event);
    if (isReadOnly() || event->modifiers().testFlag(Qt::ControlModifier))
        return event->ignore();
    // Qt would swallow it on an empty line, and with Shift put in a line separator that other programs don't know.
    insertPlainText(u"\n"_s);
    ensureCursorVisible();
}

void TextWell::inputMethodEvent(QInputMethodEvent* event)
{
    Composing::correct(*event, *this);
    QTextEdit::inputMethodEvent(event);
}

QVariant TextWell::inputMethodQuery(Qt::InputMethodQuery query) const
{
    // Else an input method would keep the keys that a text to be read has no use for.
    return query == Qt::ImEnabled && isReadOnly() ? false : QTextEdit::inputMethodQuery(query);
}

void TextWell::changeEvent(QEvent* event)
{
    QTextEdit::changeEvent(event);
    if (event->type() == QEvent::PaletteChange)
        markSpeakers();
}

QMimeData* TextWell::createMimeDataFromSelection() const
{
    const QTextCursor selected = textCursor();
    const bool isAll = selected.selectionEnd() - selected.selectionStart() == document()->characterCount() - 1;
    auto* const copy = new QMimeData;
    copy->setText(isAll ? text() : withLineFeeds(selected.selectedText()));
    if (m_isSecret) {
        const auto marks = CopiedFormats::offered({{ClipboardSensitiveSourcePolicy::concealedType, {}}});
        for (const auto& [name, mark] : marks.asKeyValueRange())
            copy->setData(QString::fromLatin1(name), mark);
    }
    return copy;
}

bool TextWell::canInsertFromMimeData(const QMimeData* source) const
{
    return pastedFrom(source) || QTextEdit::canInsertFromMimeData(source);
}

void TextWell::insertFromMimeData(const QMimeData* source)
{
    if (const auto copied = pastedFrom(source))
        m_pasting.paste(*copied);
    else
        QTextEdit::insertFromMimeData(source);
}

void TextWell::insertInOneStep(const QString& text)
{
    if (wrapModeFor(text) == QTextOption::WrapAnywhere)
        setWordWrapMode(QTextOption::WrapAnywhere);
    QTextCursor place = textCursor();
    place.beginEditBlock(); // else undoing it would take along what was typed before
    place.insertText(text);
    place.mergeBlockFormat({}); // and what is typed behind it
    place.endEditBlock();
    ensureCursorVisible();
}
