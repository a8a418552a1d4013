#include "Text/Utf8.h"

#include <QStringDecoder>

std::optional<QString> decodeUtf8(QByteArrayView bytes)
{
    QStringDecoder decode(
        QStringDecoder::Utf8, QStringDecoder::Flag::Stateless | QStringDecoder::Flag::ConvertInitialBom);
    const QString text = decode(bytes);
    return decode.hasError() ? std::nullopt : std::optional(text);
}
