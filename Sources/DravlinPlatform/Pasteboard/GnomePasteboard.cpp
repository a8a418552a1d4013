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

}

bool GnomePasteboard::isHandedOn(const PasteboardCopy& former, qint64 last)
{
    SelectionTransfer transfer("CLIPBOARD", CopyingProgram::patienceForNames);
    if (!transfer.connection().isOfWindowManager(transfer.owner())) {
        // Diodon and its like take at once what the window manager goes on offering.
        const auto handover = m_changes.lastHandover();
        const bool isTakenOver = handover.change == last && handover.isAtOnce && !handover.isFromItself
            && (!former.lengthOfText || transfer.lengthOfText(transfer.targets()) == former.lengthOfText);
        return isTakenOver || X11Pasteboard::isHandedOn(former, last);
    }
    const QList<QByteArray> formats = transfer.targets();
    if (formats.isEmpty() || formats.size() > singleFormat)
        return false;
    if (former.lengthOfText) // another text may be as long by chance, but not the next one, too
        return transfer.lengthOfText(formats) == former.lengthOfText && (!former.isHandedOn || isKeyHeld(former, last));
    return !former.isHandedOn && (former.change == last - 1 || X11Pasteboard::isHandedOn(former, last));
}

// The window manager itself knows the last copy alone.
bool GnomePasteboard::mayBringBackOlderText()
{
    Connection connection;
    return !connection.isOfWindowManager(connection.selectionOwner("CLIPBOARD"));
}
