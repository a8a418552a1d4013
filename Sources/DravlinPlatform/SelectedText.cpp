#include "SelectedText.h"

#include "X11/SelectionTransfer.h"

QString SelectedText::in(const ApplicationWindow& window)
{
    constexpr std::chrono::milliseconds patience{500};
    constexpr qint64 longestText = 4 * 1024 * 1024;

    // Programs offer what is selected in them as the primary selection, until another one has something selected.
    X11::SelectionTransfer transfer("PRIMARY", patience);
    const X11::Connection& connection = transfer.connection();
    if (connection.client(transfer.owner()) != connection.client(window.id))
        return {};
    return QString::fromUtf8(transfer.read("UTF8_STRING", longestText).value_or(QByteArray()));
}
