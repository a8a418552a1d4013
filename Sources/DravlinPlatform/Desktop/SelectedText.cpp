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
    const auto published = window.isNative ? std::nullopt : AccessibilityBus::selectedText(window.processID, patience);
    if (published)
        return *published;

    // Other programs offer what was last selected in them as the primary selection, until another one does. For native
    // windows, the window manager does.
    X11::SelectionTransfer transfer("PRIMARY", patience);
    X11::Connection& connection = transfer.connection();
    const quint32 speaker = window.isNative
        ? connection.number(connection.root(), "_NET_SUPPORTING_WM_CHECK").value_or(XCB_WINDOW_NONE)
        : window.id;
    if (connection.client(transfer.owner()) != connection.client(speaker))
        return {};
    return textOf(transfer);
}

QString SelectedText::latest()
{
    X11::SelectionTransfer transfer("PRIMARY", patience);
    return textOf(transfer);
}
