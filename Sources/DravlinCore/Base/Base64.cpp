#include "Base/Base64.h"

std::optional<QByteArray> decodeBase64(const QByteArray& text)
{
    const auto result = QByteArray::fromBase64Encoding(text, QByteArray::AbortOnBase64DecodingErrors);
    // Qt lets some malformed endings pass. Each sequence of bytes has one strict spelling.
    if (!result || result.decoded.toBase64() != text)
        return std::nullopt;
    return result.decoded;
}
