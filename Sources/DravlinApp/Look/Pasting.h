#pragma once

#include "Background/Background.h"

#include <QEvent>
#include <QTimer>

#include <vector>

class QLineEdit;

// Puts copied text into a field, without waiting for the program that copied it: that may take its time or hang, and Qt
// would hang with it. All keys and clicks in the window wait for the text instead, so that Save saves it. Typing waits
// a moment at most: whoever has to type on without the text doesn't get it later, in the middle of other words.
class Pasting : public QObject {
public:
    enum class Source { clipboard, selection }; // the second is what was selected last, for the middle mouse button

    Pasting(QWidget& field, std::function<void(const QString&)> insert);

    void paste(Source source);

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    void typeOnBehindSyllable();
    void typeOn();

    QWidget& m_field;
    const std::function<void(const QString&)> m_insert;
    Background::Task m_reading;
    enum class Awaited { nothing, text, syllable } m_awaited = Awaited::nothing;
    QTimer m_patience;
    std::vector<std::unique_ptr<QEvent>> m_typed; // or clicked, behind the text
};

// Makes a line paste in this way, by whatever key or button.
void pasteInBackground(QLineEdit& field, const std::function<void(const QString&)>& insert);

// Undo, Copy, Paste and the like. Qt's own menu asks the program that copied before it opens.
void showEditMenu(QLineEdit& field, const QPoint& globalPosition);
