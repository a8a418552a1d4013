#include "Pasteboard/GnomePasteboard.h"

#include "Pasteboard/SelectionTransfer.h"

using namespace X11;

namespace {

constexpr qsizetype singleFormat = 4; // a text goes by two names, and TARGETS and TIMESTAMP come with it

// While a key is held, a program copies 30 times a second, and each other time it is the window manager that offers the
// text. A person takes longer, and makes two changes at most: the former copy is given up before the next one comes.
bool isKeyHeld(const PasteboardCopy& former, qint64 last)
{
    constexpr std::chrono::seconds quickestPerson{1};
    return last - former.change > 2 || std::chrono::steady_clock::now() - former.seen < quickestPerson;
}

qint64 measuredLength(SelectionTransfer& transfer, const QList<QByteArray>& formats)
{
    constexpr qint64 withoutText = -1;
    if (formats.isEmpty())
        return 0; // like the empty text by which some programs clear their password: nothing of that is handed on
    for (const char* const format : {"text/plain;charset=utf-8", "UTF8_STRING"}) { // the window manager keeps the first
        if (formats.contains(format))
            return transfer.lengthOf(format).value_or(0);
    }
    return withoutText;
}

}

bool GnomePasteboard::isHandedOn(const PasteboardCopy& former, qint64 last)
{
    SelectionTransfer transfer("CLIPBOARD", CopyingProgram::patienceForNames);
    if (!transfer.connection().isOfWindowManager(transfer.owner()))
        return X11Pasteboard::isHandedOn(former, last);
    const QList<QByteArray> formats = transfer.targets();
    if (formats.isEmpty() || formats.size() > singleFormat)
        return false;
    if (former.lengthOfText) // another text may be as long by chance, but not the next one, too
        return measuredLength(transfer, formats) == former.lengthOfText
            && (!former.isHandedOn || isKeyHeld(former, last));
    return !former.isHandedOn && (former.change == last - 1 || X11Pasteboard::isHandedOn(former, last));
}

std::optional<qint64> GnomePasteboard::lengthOfText()
{
    try {
        SelectionTransfer transfer("CLIPBOARD", CopyingProgram::patienceForNames);
        return measuredLength(transfer, transfer.targets());
    } catch (const Error<DesktopError>&) { // its program hangs, or has just ended
        return std::nullopt;
    }
}
