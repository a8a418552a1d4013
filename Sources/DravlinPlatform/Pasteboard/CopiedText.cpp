#include "Pasteboard/CopiedText.h"

#include "Base/Address.h"
#include "Clipboard/PasteboardPayload.h"

using enum ClipboardKnownPasteboardType;

std::optional<QByteArray> copiedText(PasteboardContents& contents, qint64 maximumBytes)
{
    const auto& itemTypes = contents.itemTypes();
    if (itemTypes.value(0).contains(rawValue(utf8PlainText)))
        return contents.data(0, rawValue(utf8PlainText), maximumBytes);
    QByteArrayList lines;
    for (qsizetype item = 0; item < itemTypes.size(); ++item) {
        for (const auto type : {fileURL, url}) {
            if (!itemTypes[item].contains(rawValue(type)))
                continue;
            const QByteArray written = contents.data(item, rawValue(type), maximumBytes).value_or(QByteArray());
            const auto address = Address::parse(QString::fromUtf8(written));
            lines.append(address ? pastedPathOrAddress(*address).toUtf8() : written);
        }
    }
    return lines.isEmpty() ? std::nullopt : std::optional(lines.join('\n'));
}
