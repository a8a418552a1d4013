#include "Clipboard/ClipboardFingerprinter.h"

#include "Base/SHA256.h"
#include "Text/CanonicalText.h"

#include <QtEndian>

#include <algorithm>
#include <filesystem>

using namespace Qt::StringLiterals;

namespace {

// The bytes whose digest is the fingerprint: fields of a label and a value, each behind its length. Stored fingerprints
// depend on every one of them.
class CanonicalFingerprintInput {
public:
    void append(const QByteArray& value, const QByteArray& label)
    {
        m_pieces << length(label) << label << length(value) << value;
    }
    void append(const QString& value, const QByteArray& label) { append(value.toUtf8(), label); }

    QString digest() const { return SHA256::hex(m_pieces); }

private:
    static QByteArray length(const QByteArray& bytes)
    {
        QByteArray eightBytes(8, Qt::Uninitialized);
        qToBigEndian(quint64(bytes.size()), eightBytes.data());
        return eightBytes;
    }

    QList<QByteArray> m_pieces; // shared with the content, not copied
};

void appendRichText(QList<ClipboardRichTextRepresentation> representations, CanonicalFingerprintInput& input)
{
    std::stable_sort(representations.begin(), representations.end(),
        [](const auto& left, const auto& right) { return rawValue(left.kind) < rawValue(right.kind); });
    for (const auto& [kind, data] : representations)
        input.append(data, "rich:" + rawValue(kind).toLatin1());
}

void append(const ClipboardTextContent& text, CanonicalFingerprintInput& input)
{
    input.append("text"_ba, "kind");
    input.append(ClipboardFingerprinter::normalizeText(text.value), "plain");
    appendRichText(text.richText, input);
}

void append(const ClipboardURLContent& content, CanonicalFingerprintInput& input)
{
    input.append("url"_ba, "kind");
    input.append(ClipboardFingerprinter::normalizeWebURL(content.url), "url");
}

void append(const ClipboardFileURLContent& content, CanonicalFingerprintInput& input)
{
    input.append("file_url"_ba, "kind");
    input.append(ClipboardFingerprinter::normalizeFileURL(content.url), "file");
}

void append(const ClipboardImageContent& image, CanonicalFingerprintInput& input)
{
    input.append("image"_ba, "kind");
    input.append(rawValue(image.format), "format");
    input.append(image.data, "encoded");
}

void append(const ClipboardColorContent& color, CanonicalFingerprintInput& input)
{
    const char rgba8[] = {char(color.red), char(color.green), char(color.blue), char(color.alpha)};
    input.append("color"_ba, "kind");
    input.append(QByteArray(rgba8, sizeof rgba8), "rgba8");
}

void append(const ClipboardRichTextContent& richText, CanonicalFingerprintInput& input)
{
    input.append("rich_text"_ba, "kind");
    appendRichText(richText.representations, input);
}

}

ClipboardContentFingerprint ClipboardFingerprinter::fingerprint(const ClipboardCapturedContent& content)
{
    const QString version = ClipboardContentFingerprint::currentVersion;
    CanonicalFingerprintInput input;
    input.append(version, "version");
    std::visit([&input](const auto& captured) { append(captured, input); }, content);
    return {version, input.digest()};
}

QString ClipboardFingerprinter::normalizeText(const QString& text)
{
    QString lines = text;
    lines.replace("\r\n"_L1, "\n"_L1).replace(u'\r', u'\n');
    return CanonicalText::composed(lines);
}

QString ClipboardFingerprinter::normalizeWebURL(const Address& url)
{
    AddressComponents parts = url.components();
    if (parts.scheme)
        parts.scheme = parts.scheme->toLower();
    if (parts.host)
        parts.host = parts.host->toLower();
    const bool isHTTP = parts.scheme == u"http"_s;
    const bool isHTTPS = parts.scheme == u"https"_s;
    if ((isHTTP && parts.port == 80) || (isHTTPS && parts.port == 443))
        parts.port.reset();
    if ((isHTTP || isHTTPS) && parts.path.isEmpty())
        parts.path = u"/"_s;
    return normalizeText(parts.text());
}

QString ClipboardFingerprinter::normalizeFileURL(const Address& url)
{
    if (!url.hasScheme("file"_L1))
        return normalizeText(url.text());
    const AddressComponents& parts = url.components();
    const std::filesystem::path written(percentDecoded(parts.path).toStdString());
    QString path = CanonicalText::composed(QString::fromStdString(written.lexically_normal().string()));
    while (path.size() > 1 && path.endsWith(u'/'))
        path.chop(1);
    const QString host = parts.host.value_or(QString()).toLower();
    return host.isEmpty() || host == "localhost"_L1 ? path : "//"_L1 + host + path;
}
