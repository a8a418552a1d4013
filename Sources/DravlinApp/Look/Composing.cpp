#include "Look/Composing.h"

#include "Desktop/ApplicationWindows.h"
#include "Look/Windows.h"

#include <QGuiApplication>
#include <QInputMethodEvent>

namespace {

QString composed; // by now, in whatever field has the keyboard

bool isUserGone(const QWidget& field)
{
    const QWidget& window = *field.window();
    return window.isVisible() && !ApplicationWindows::isKeyboardHere(desktopWindow(window));
}

}

void Composing::finish(const QWidget& field)
{
    // It then begins anew, and where there is nothing to finish, the next letter would be lost to that.
    if (field.hasFocus() && !composed.isEmpty())
        QGuiApplication::inputMethod()->commit();
}

void Composing::correct(QInputMethodEvent& event, const QWidget& field)
{
    static QString written, kept;
    const QString text = event.commitString();
    const int doubtful = int(std::exchange(kept, QString()).size());
    const bool endsComposing = event.preeditString().isEmpty() && !composed.isEmpty();
    if (!text.isEmpty() && text == written)
        event.setCommitString({});
    else if (text.isEmpty() && endsComposing && isUserGone(field))
        event.setCommitString(kept = composed);
    else if (!text.isEmpty() && doubtful > 0 && isUserGone(field))
        event.setCommitString(text, -doubtful, doubtful); // it wasn't lost: this is what has become of it
    if (!text.isEmpty() || !event.preeditString().isEmpty())
        written = text == composed || text == written ? text : QString();
    composed = event.preeditString();
}
