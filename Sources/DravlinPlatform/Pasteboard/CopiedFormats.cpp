#include "Pasteboard/CopiedFormats.h"

#include "Clipboard/ClipboardCapturePolicy.h"
#include "Clipboard/PasteboardPayload.h"
#include "Pasteboard/FileAliases.h"
#include "Text/Utf8.h"

using namespace Qt::StringLiterals;
using enum ClipboardKnownPasteboardType;

namespace {

constexpr qint64 largestAddressList = 4 * 1024 * 1024; // some 40,000 files
const QByteArray latin1Text = "STRING"; // though many programs fill it with UTF-8
const QByteArray addressList = "text/uri-list";
// A format by which password managers of this desktop say whether the others are to be kept.
const QByteArray passwordHint = "x-kde-passwordManagerHint";
const QByteArray secretHint = "secret";

struct Format {
    QString type;
    QByteArray target; // what programs on this desktop call it
};

// The first target that is offered is read; all of them are written.
const QList<Format>& formats()
{
    static const QList<Format> formats = {
        {rawValue(utf8PlainText), "UTF8_STRING"}, // under the next name some programs turn line ends into CR LF
        {rawValue(utf8PlainText), "text/plain;charset=utf-8"},
        {rawValue(utf8PlainText), "text/plain"},
        {rawValue(utf8PlainText), latin1Text},
        {rawValue(utf16ExternalPlainText), "text/plain;charset=utf-16"},
        {rawValue(png), "image/png"},
        {rawValue(jpeg), "image/jpeg"},
        {rawValue(heic), "image/heic"},
        {rawValue(tiff), "image/tiff"},
        {rawValue(rtf), "text/rtf"},
        {rawValue(rtf), "application/rtf"},
        {rawValue(html), "text/html"},
        {nativeColorPasteboardType, "application/x-color"},
        {fileKeyPasteboardType, "application/vnd.portal.filetransfer"},
    };
    return formats;
}

QSet<QString> typesOf(const QList<QByteArray>& targets)
{
    QSet<QString> types;
    for (const QByteArray& target : targets) {
        const auto known = std::find_if(
            formats().begin(), formats().end(), [&](const Format& format) { return format.target == target; });
        types.insert(known == formats().end() ? QString::fromUtf8(target) : known->type);
    }
    return types;
}

// Two kinds of programs offer one thing in forms that would pass for two copies: the office suite adds a picture of the
// copied cells, and browsers add a tag that names the copied picture.
QList<QByteArray> withoutCompanions(QList<QByteArray> targets)
{
    const auto isImage = [](const QByteArray& target) { return target.startsWith("image/"); };
    const auto isOffice = [](const QByteArray& target) { return target.startsWith("application/x-openoffice-embed"); };
    const QSet<QString> types = typesOf(targets);
    const bool hasText = types.contains(rawValue(utf8PlainText));
    if (hasText && std::ranges::any_of(targets, isOffice))
        targets.removeIf(isImage);
    else if (!hasText && types.contains(rawValue(png)) && !types.contains(rawValue(rtf)))
        targets.removeAll("text/html");
    return targets;
}

bool isFile(const QByteArray& address) { return address.left(5).toLower() == "file:"; }

class CopiedContents final : public PasteboardContents {
public:
    CopiedContents(std::unique_ptr<CopyingProgram> program, const QList<QByteArray>& targets)
        : m_program(std::move(program)), m_targets(withoutCompanions(targets))
    {
        if (m_targets.contains(addressList)) {
            for (const QByteArray& line : m_program->read(addressList, largestAddressList).value_or("").split('\n')) {
                if (const QByteArray address = line.trimmed(); !address.isEmpty() && !address.startsWith('#'))
                    m_addresses.append(address);
            }
            if (const auto files = FileAliases::resolved(m_addresses))
                replaceAliases(*files);
        }
        // Shared, since a list can be absurdly long and each set of its own takes a kilobyte.
        const QSet<QString> file = {rawValue(fileURL)};
        const QSet<QString> link = {rawValue(url)};
        for (const QByteArray& address : m_addresses)
            m_itemTypes.append(isFile(address) ? file : link);
        if (m_targets.isEmpty())
            return;
        if (m_itemTypes.isEmpty())
            m_itemTypes.emplaceBack();
        m_itemTypes.first().unite(typesOf(m_targets));
    }

    const QList<QSet<QString>>& itemTypes() const override { return m_itemTypes; }

    std::optional<QByteArray> data(qsizetype item, const QString& type, qint64 maximumBytes) override
    {
        const bool isAddress = type == rawValue(url) || type == rawValue(fileURL);
        const auto found = isAddress ? m_addresses.value(item) : fetch(type, maximumBytes);
        if (found && found->size() > maximumBytes)
            throw Error(DesktopError::tooLarge);
        return found;
    }

private:
    void replaceAliases(const QList<QByteArray>& files)
    {
        // All else that is offered of recent files names them so, too. What comes from a sandbox is still the best for
        // other programs in one, which can't open the file itself.
        if (m_addresses.first().startsWith("recent:"))
            m_targets = {addressList};
        m_addresses = files;
        m_names = files.join('\n');
    }

    std::optional<QByteArray> fetch(const QString& type, qint64 maximumBytes)
    {
        if (type == rawValue(utf8PlainText) && !m_names.isEmpty())
            return m_names;
        const auto format = std::find_if(formats().begin(), formats().end(),
            [&](const Format& known) { return known.type == type && m_targets.contains(known.target); });
        auto data = format == formats().end() ? std::nullopt : m_program->read(format->target, maximumBytes);
        if (data)
            m_program->endSpecialPatience(); // what we have is worth more than all that could come with it
        if (!data || type != rawValue(utf8PlainText))
            return data;
        const bool isLatin1 = format->target == latin1Text && !decodeUtf8(*data);
        return isLatin1 ? QString::fromLatin1(*data).toUtf8() : data;
    }

    const std::unique_ptr<CopyingProgram> m_program;
    QList<QByteArray> m_targets;
    QList<QByteArray> m_addresses;
    QByteArray m_names; // in place of a text with aliases
    QList<QSet<QString>> m_itemTypes;
};

}

const QByteArray CopiedFormats::mereReplacement = "application/x-kde-onlyReplaceEmpty";

QSet<QString> CopiedFormats::typeNames(CopyingProgram& program, const QList<QByteArray>& targets)
{
    QSet<QString> names = typesOf(targets);
    if (targets.contains(passwordHint)) {
        constexpr qint64 longestHint = 1024;
        const QByteArray hint = program.read(passwordHint, longestHint).value_or(secretHint).trimmed();
        if (hint.isEmpty() || hint == secretHint) // GTK 4 names the format, but delivers nothing
            names.insert(ClipboardSensitiveSourcePolicy::concealedType);
    }
    if (targets.contains(mereReplacement))
        names.insert(ClipboardSensitiveSourcePolicy::autoGeneratedType);
    return names;
}

std::unique_ptr<PasteboardContents> CopiedFormats::contents(
    std::unique_ptr<CopyingProgram> program, const QList<QByteArray>& targets)
{
    return std::make_unique<CopiedContents>(std::move(program), targets);
}

QHash<QByteArray, QByteArray> CopiedFormats::offered(const QList<PasteboardRepresentation>& representations)
{
    QHash<QByteArray, QByteArray> offered;
    for (const PasteboardRepresentation& representation : representations) {
        const QByteArray& data = representation.data;
        if (representation.type == ClipboardSensitiveSourcePolicy::concealedType)
            offered.insert(passwordHint, secretHint);
        if (representation.type == rawValue(fileURL)) {
            for (const QLatin1StringView list : fileListPasteboardTypes)
                offered.insert(QByteArray(list.data(), list.size()), "copy\n" + data);
        }
        if (representation.type == rawValue(fileURL) || representation.type == rawValue(url))
            offered.insert(addressList, data + "\r\n");
        for (const Format& format : formats()) {
            if (format.type == representation.type)
                offered.insert(format.target, format.target == latin1Text ? QString::fromUtf8(data).toLatin1() : data);
        }
    }
    return offered;
}
