#include "Recording/SystemClipboardCopyBackService.h"

#include "Clipboard/ClipboardCaptureEvent.h"
#include "Clipboard/PasteboardPayload.h"
#include "Pasteboard/FileKey.h"
#include "Recording/NativeColor.h"
#include "Wayland/WaylandDesktop.h"

using namespace Qt::StringLiterals;
using enum ClipboardKnownPasteboardType;

namespace {

using Item = QList<PasteboardRepresentation>;

std::atomic<qint64> changeWithKey = -1; // the last one by which Dravlin wrote a file for a sandbox

Item representations(const QList<ClipboardCopyBackBinaryRepresentation>& binaries)
{
    Item item;
    for (const ClipboardCopyBackBinaryRepresentation& binary : binaries)
        item.append({binary.typeIdentifier, binary.data});
    return item;
}

// "#RRGGBB" or "#RRGGBBAA", with or without the sign
std::optional<ClipboardColorContent> colorOf(const QString& text)
{
    const QByteArray digits = (text.startsWith(u'#') ? text.sliced(1) : text).toLatin1();
    const QByteArray channels = QByteArray::fromHex(digits);
    if ((digits.size() != 6 && digits.size() != 8) || channels.toHex() != digits.toLower())
        return std::nullopt;
    const auto channel = [&](qsizetype index) { return quint8(channels[index]); };
    return ClipboardColorContent{channel(0), channel(1), channel(2), channels.size() == 4 ? channel(3) : quint8(255)};
}

// Most programs take plain text alone, so an address or a colour brings its text along. The capture knows the text for
// a repetition and still counts one copy.
struct ItemOf {
    Item operator()(const ClipboardCopyBackText& text) const
    {
        return Item{{rawValue(utf8PlainText), text.text.toUtf8()}} + representations(text.richText);
    }
    Item operator()(const ClipboardCopyBackSecret& secret) const
    {
        return {{rawValue(utf8PlainText), secret.text.toUtf8()}, {ClipboardSensitiveSourcePolicy::concealedType, {}}};
    }
    Item operator()(const ClipboardCopyBackURL& address) const
    {
        const QByteArray text = address.url.text().toUtf8();
        return {{rawValue(url), text}, {rawValue(utf8PlainText), text}};
    }
    Item operator()(const ClipboardCopyBackFileURL& address) const
    {
        return {{rawValue(fileURL), address.url.text().toUtf8()},
            {rawValue(utf8PlainText), pastedPathOrAddress(address.url).toUtf8()}};
    }
    Item operator()(const ClipboardCopyBackImage& image) const { return representations({image.image}); }
    Item operator()(const ClipboardCopyBackColorHex& color) const
    {
        const auto found = colorOf(color.text);
        if (!found)
            throw Error(CopyBackError::invalidColor, {color.text});
        return {{nativeColorPasteboardType, NativeColor::from(*found)},
            {rawValue(utf8PlainText), color.spelling.value_or(found->canonicalHex()).toUtf8()}};
    }
    Item operator()(const ClipboardCopyBackRichText& text) const
    {
        if (text.representations.isEmpty())
            throw Error(CopyBackError::emptyPayload);
        return representations(text.representations);
    }
};

QByteArray addressOfFile(const ClipboardCopyBackPayload& payload)
{
    const auto* const file = std::get_if<ClipboardCopyBackFileURL>(&payload.content);
    return file ? file->url.text().toUtf8() : QByteArray();
}

// Several files that were copied together, or one that is to be moved: the history gives back less.
bool isMoreThanACopiedFile(const QList<QSet<QString>>& items)
{
    const QSet<QString> types = items.value(0);
    return items.size() > 1 || holdsFileList(types) || types.contains("application/x-kde-cutselection"_L1);
}

// Programs made with Tk copy another text without claiming the clipboard anew.
bool holdsText(PasteboardContents& clipboard, const ClipboardCopyBackContent& content)
{
    const auto* const text = std::get_if<ClipboardCopyBackText>(&content);
    const QByteArray bytes = text ? text->text.toUtf8() : QByteArray();
    return !text || clipboard.data(0, rawValue(utf8PlainText), bytes.size()) == bytes;
}

// GNOME's window manager offers the copies of native programs, and tells nobody when a paste has read one. Until that
// is known its keys stay down, and whoever types on at once gets capital letters, or behind a picture presses Ctrl+A.
// Mere text and a mere picture, as of the screen, lose nothing by coming from us.
bool isBetterOurs(Pasteboard& pasteboard, QSet<QString> types)
{
    types.subtract({u"TARGETS"_s, u"TIMESTAMP"_s, u"MULTIPLE"_s, u"SAVE_TARGETS"_s});
    // The last one is what a field of Firefox adds.
    const QSet<QString> mereText = {rawValue(utf8PlainText), u"TEXT"_s, u"COMPOUND_TEXT"_s, u"text/x-moz-url-priv"_s};
    const bool isMere = mereText.contains(types) || types == QSet{rawValue(png)};
    return isWaylandDesktop() && pasteboard.readCount() && isMere;
}

}

bool SystemClipboardCopyBackService::needsKey(const ClipboardCopyBackPayload& payload) const
{
    const QByteArray address = addressOfFile(payload);
    return !address.isEmpty() && m_receiver != ApplicationWindow()
        && FileKey::isNeeded(address, ApplicationWindows::processBehind(m_receiver));
}

qint64 SystemClipboardCopyBackService::write(const ClipboardCopyBackPayload& payload) const
{
    Item item = std::visit(ItemOf(), payload.content);
    const QByteArray key = needsKey(payload) ? FileKey::of(addressOfFile(payload)) : QByteArray();
    if (!key.isEmpty())
        item.append({fileKeyPasteboardType, key});
    try {
        m_pasteboard->write(item);
        const qint64 change = m_pasteboard->changeCount();
        if (!key.isEmpty())
            changeWithKey = change;
        return change;
    } catch (const Error<DesktopError>&) {
        throw Error(CopyBackError::pasteboardWriteFailed);
    }
}

bool SystemClipboardCopyBackService::isThere(const ClipboardCopyBackPayload& payload, qint64 changeCount) const
{
    try {
        if (m_pasteboard->changeCount() != changeCount || m_pasteboard->typeNames().isEmpty())
            return false;
        const auto contents = m_pasteboard->contents();
        const QSet<QString> types = contents->itemTypes().value(0);
        if (isBetterOurs(*m_pasteboard, types))
            return false;
        const bool isFile = std::holds_alternative<ClipboardCopyBackFileURL>(payload.content);
        const bool isOneFile = isFile && contents->itemTypes().size() == 1;
        // Our last key may be dead, as the portal forgets them all when it starts anew.
        const auto lacksKey = [&] { return !types.contains(fileKeyPasteboardType) && needsKey(payload); };
        if (isOneFile && (changeCount == changeWithKey || lacksKey()))
            return false;
        // Some programs copy files without a text, of which an editor takes nothing.
        const bool mayLackText = isFile && isMoreThanACopiedFile(contents->itemTypes());
        const auto isOffered = [&](const PasteboardRepresentation& ours) {
            return types.contains(ours.type) || (mayLackText && ours.type == rawValue(utf8PlainText));
        };
        return std::ranges::all_of(std::visit(ItemOf(), payload.content), isOffered)
            && holdsText(*contents, payload.content);
    } catch (const Error<DesktopError>&) {
        return false;
    }
}
