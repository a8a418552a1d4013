#include "Look/Composing.h"

#include <QGuiApplication>
#include <QInputMethodEvent>

void Composing::finish(const QWidget& field)
{
    if (field.hasFocus())
        QGuiApplication::inputMethod()->commit();
}

bool Composing::isWrittenAlready(const QInputMethodEvent& event)
{
    static QString composed, written;
    const QString& text = event.commitString();
    const bool isAgain = !text.isEmpty() && text == written;
    if (!text.isEmpty() || !event.preeditString().isEmpty())
        written = text == composed ? text : QString();
    composed = event.preeditString();
    return isAgain;
}
