#include "Pasteboard/CopiedText.h"

#include "Base/Address.h"
#include "Clipboard/PasteboardPayload.h"

using enum ClipboardKnownPasteboardType;

std::optional<QByteArray> copiedText(PasteboardContents& contents, qint64 maximumBytes, char separator)
{
    const auto& itemTypes = contents.itemTypes();
    // The text that comes with a file may be its bare name, and a terminal would run what follows a line feed in it.
    const QSet<QString> first = itemTypes.value(0);
    if (first.contains(rawValue(utf8PlainText)) && !first.contains(rawValue(fileURL)))
        return contents.data(0, rawValue(utf8PlainText), maximumBytes);
    QByteArrayList names;
    for (qsizetype item = 0; item < itemTypes.size(); ++item) {
        for (const auto type : {fileURL, url}) {
            if (!itemTypes[item].contains(rawValue(type)))
                continue;
            const QByteArray written = contents.data(item, rawValue(type), maximumBytes).value_or(QByteArray());
            const auto address = Address::parse(QString::fromUtf8(written));
            names.append(address ? pastedPathOrAddress(*address).toUtf8() : written);
        }
    }
    return names.isEmpty() ? std::nullopt : std::optional(names.join(separator));
}
