#include "Look/TextWell.h"

#include "Look/Style/Palette.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QMimeData>
#include <QScrollBar>
#include <QTextBlock>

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

}

TextWell::TextWell(const QString& name, Kind kind, const QString& text)
    : m_pasting(*this, std::bind_front(&TextWell::insertCopied, this))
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
    // The document knows only one kind of line break.
    return document()->isModified() ? withLineFeeds(document()->toRawText()) : m_given;
}

void TextWell::setText(const QString& text)
{
    m_given = text;
    m_speakers.clear();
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

void TextWell::setPassages(const QList<Passage>& passages)
{
    QStringList turns;
    for (const Passage& passage : passages)
        turns.append(passage.speaker + u'\n' + QString(passage.text).replace("\r\n"_L1, "\n"_L1));
    setText(turns.join("\n\n"_L1));

    qsizetype position = 0;
    for (qsizetype index = 0; index < passages.size(); ++index) {
        m_speakers.append({int(position), passages[index].voice});
        position += turns[index].size() + 2;
    }
    markSpeakers();
    moveCursor(QTextCursor::End);
    verticalScrollBar()->triggerAction(QScrollBar::SliderToMaximum); // the cursor leaves out the margin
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

void TextWell::changeEvent(QEvent* event)
{
    QTextEdit::changeEvent(event);
    if (event->type() == QEvent::PaletteChange)
        markSpeakers();
}

QMimeData* TextWell::createMimeDataFromSelection() const
{
    auto* const copy = new QMimeData;
    copy->setText(withLineFeeds(textCursor().selectedText()));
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

void TextWell::insertCopied(const QString& text)
{
    if (wrapModeFor(text) == QTextOption::WrapAnywhere)
        setWordWrapMode(QTextOption::WrapAnywhere);
    insertPlainText(text);
    ensureCursorVisible();
}
