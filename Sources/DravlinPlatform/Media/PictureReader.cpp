#include "Media/PictureReader.h"

#include <QBuffer>

std::shared_ptr<QImageReader> pictureReader(const QByteArray& file)
{
    struct Source {
        QBuffer file;
        QImageReader reader;
    };
    const auto source = std::make_shared<Source>();
    source->file.setData(file);
    source->reader.setDevice(&source->file);
    source->reader.setDecideFormatFromContent(true);
    source->reader.setAutoTransform(true);
    static constexpr auto recorded = std::to_array<QByteArrayView>({"png", "jpeg", "heic", "heif", "tiff"});
    if (std::ranges::find(recorded, source->reader.format()) == recorded.end()) // looks at the beginning alone
        source->reader.setDevice(nullptr);
    return {source, &source->reader};
}
