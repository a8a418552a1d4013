#pragma once

#include "Look/Pasting.h"

#include <QTextEdit>

// Several lines of plain text, to write or to read and select. Each paragraph runs in the direction of its own script.
// Tab leaves the well, and Ctrl+Return is for the window's default button.
class TextWell : public QTextEdit {
    Q_OBJECT
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY textChanged USER true)

public:
    // A draft is editable too, and set like what stands below or above it to be read. Of a very long text that is only
    // to be read, the well shows the first part.
    enum class Kind { editable, code, draft, readOnly };

    // One turn of a conversation.
    struct Passage {
        enum class Voice { user, other };

        Voice voice;
        QString speaker;
        QString text;
    };

    // The name is what a screen reader speaks.
    TextWell(const QString& name, Kind kind, const QString& text = {});

    // Exactly as it was given or typed.
    QString text() const;
    void setText(const QString& text);
    // In place of what the user may have typed, who can undo it.
    void replaceText(const QString& text);
    // Whatever the user copies from a secret text stays out of the clipboard history.
    void setSecret(bool isSecret) { m_isSecret = isSecret; }
    // Each below its speaker, scrolled to the end. There it stays when the well gets another size.
    void setPassages(const QList<Passage>& passages);

    QSize sizeHint() const override { return {320, 220}; }
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    void changeEvent(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    QMimeData* createMimeDataFromSelection() const override;
    bool canInsertFromMimeData(const QMimeData* source) const override;
    void insertFromMimeData(const QMimeData* source) override;

private:
    // These would take a text for markup, or change its spaces.
    using QTextEdit::append;
    using QTextEdit::insertHtml;
    using QTextEdit::setHtml;
    using QTextEdit::setPlainText;
    using QTextEdit::toPlainText;

    void layOut(const QString& text);
    void markSpeakers();
    void insertInOneStep(const QString& text);

    Pasting m_pasting;
    const Kind m_kind;
    QString m_given;
    bool m_isSecret = false;
    QList<std::pair<int, Passage::Voice>> m_speakers; // by their position in the text
};
