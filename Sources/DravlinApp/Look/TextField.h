#pragma once

#include <QLineEdit>

// One line to type into. It takes whatever text is pasted, to its last character. A long one stands there as a short
// sign that is one piece to every key, since Qt would lay out all of it anew for each letter that is typed beside it.
class TextField : public QLineEdit {
    Q_OBJECT
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY changed USER true)

public:
    // The name is what a screen reader speaks.
    explicit TextField(const QString& name, const QString& placeholder = {});

    // All that stands there, in full: also what an input method still holds, which in Korean is always the last
    // syllable. The signals of QLineEdit, and whoever takes this for one, have neither that nor the long texts.
    QString text() const { return inFull(QLineEdit::text().insert(cursorPosition(), m_composed)); }
    void setText(const QString& text);
    void replaceText(const QString& text); // as if typed: Ctrl+Z brings the former one back
    void clear();
    void insert(const QString& text) { QLineEdit::insert(shown(text)); }
    QString selectedText() const { return inFull(QLineEdit::selectedText()); }

Q_SIGNALS:
    void changed();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;

private:
    void finishComposing();
    QString inFull(QString shown) const;
    QString shown(const QString& text);
    bool isWithinSign(int position) const;

    QMap<QString, QString> m_longTexts; // by their signs
    QString m_composed;
};
