#include "Pasteboard/CopiedText.h"

#include "Base/Address.h"
#include "Clipboard/PasteboardPayload.h"
#include "GLib/Objects.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;
using enum ClipboardKnownPasteboardType;

namespace {

// Most names mean themselves to a shell, and are easier to read without quotes.
QByteArray shellWord(const QByteArray& name)
{
    static const QRegularExpression special(u"[^\\w/.,:%@+-]"_s, QRegularExpression::UseUnicodePropertiesOption);
    return QString::fromUtf8(name).contains(special) ? GLib::taken(g_shell_quote(name.constData())).toUtf8() : name;
}

}

std::optional<QByteArray> copiedText(PasteboardContents& contents, qint64 maximumBytes, TextPlace place)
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
            const QByteArray name = address ? pastedPathOrAddress(*address).toUtf8() : written;
            names.append(place == TextPlace::shell ? shellWord(name) : name);
        }
    }
    return names.isEmpty() ? std::nullopt : std::optional(names.join(place == TextPlace::shell ? ' ' : '\n'));
}
