#include "Desktop/SelectedText.h"

#include "Desktop/AccessibilityBus.h"
#include "Pasteboard/SelectionTransfer.h"

namespace {

constexpr std::chrono::milliseconds patience{500};

QString textOf(X11::SelectionTransfer& transfer)
{
    constexpr qint64 longestText = 4 * 1024 * 1024;
    return QString::fromUtf8(transfer.read("UTF8_STRING", longestText).value_or(QByteArray()));
}

}

QString SelectedText::in(const ApplicationWindow& window)
{
    if (const auto published = AccessibilityBus::selectedText(window.processID, patience))
        return *published;

    // Other programs offer what was last selected in them as the primary selection, until another one does.
    X11::SelectionTransfer transfer("PRIMARY", patience);
    const X11::Connection& connection = transfer.connection();
    if (connection.client(transfer.owner()) != connection.client(window.id))
        return {};
    return textOf(transfer);
}

QString SelectedText::latest()
{
    X11::SelectionTransfer transfer("PRIMARY", patience);
    return textOf(transfer);
}
