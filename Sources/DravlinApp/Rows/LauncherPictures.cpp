#include "Rows/LauncherPictures.h"

#include "Background/DetachedCall.h"
#include "Base/Files.h"
#include "Clipboard/ClipboardStorage.h"
#include "Media/PictureReader.h"

#include <QBuffer>
#include <QElapsedTimer>
#include <QGuiApplication>
#include <QIcon>
#include <QImageReader>
#include <QMimeDatabase>
#include <QRegularExpression>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr int keptPictures = 1000; // twice the longest list
constexpr int iconSide = 32;
constexpr int thumbnailSide = 42;

// A name in the theme, the path of a file, or the MIME type of a found one.
QString iconName(const UnifiedLauncherResult& result)
{
    if (const auto* const match = result.as<ApplicationSearchMatch>())
        return match->application.iconName;
    if (const auto* const match = result.as<FileSearchMatch>()) {
        if (match->item.isDirectory)
            return u"folder"_s;
        const QList<QMimeType> types = QMimeDatabase().mimeTypesForFileName(match->item.name);
        return types.isEmpty() ? u"text-x-generic"_s : types.first().name();
    }
    return {};
}

const StoredClipboardItem* imageItem(const UnifiedLauncherResult& result)
{
    const auto* const item = result.as<StoredClipboardItem>();
    return item && item->contentKind == StoredClipboardContentKind::image ? item : nullptr;
}

QPixmap icon(const QString& name, double pixelRatio)
{
    // Names in a theme have no extension, yet some desktop entries give one.
    static const QRegularExpression extension(u"\\.(png|svg|xpm)$"_s);
    const QMimeType type = QMimeDatabase().mimeTypeForName(name);
    const QIcon icon = type.isValid() // many themes know a presentation or a picture, but not each kind of them
        ? QIcon::fromTheme(type.iconName(), QIcon::fromTheme(type.genericIconName()))
        : QIcon::fromTheme(QString(name).remove(extension));
    return icon.pixmap({iconSide, iconSide}, pixelRatio);
}

// Some desktop entries name a file in place of an icon.
bool isFile(const QString& key) { return key.startsWith(u'/'); }

QImage iconFile(const QString& path, double pixelRatio)
{
    // Decoding holds a lock that all pictures need, and mustn't wait for a disk meanwhile.
    QByteArray data = Files::read(path, 16 * 1024 * 1024);
    QBuffer file(&data);
    QImageReader reader(&file);
    reader.setDecideFormatFromContent(true);
    const int wantedSide = int(std::ceil(iconSide * pixelRatio));
    reader.setScaledSize(reader.size().scaled(wantedSide, wantedSide, Qt::KeepAspectRatio));
    QImage image = reader.read();
    image.setDevicePixelRatio(pixelRatio);
    return image;
}

// The disk may be out of reach, and then no call on it returns.
QImage iconFileInTime(const QString& path, double pixelRatio, const std::stop_token& stop)
{
    auto image = outcomeUnlessStopped(
        [path, pixelRatio] { return iconFile(path, pixelRatio); }, stop, std::chrono::steady_clock::now() + 2s);
    return image ? image->get() : QImage();
}

// The middle of the image, cut square.
QImage thumbnail(const QByteArray& file, double pixelRatio)
{
    const auto reader = pictureReader(file);
    const QSize size = reader->size();
    const int side = std::min(size.width(), size.height());
    reader->setClipRect({(size.width() - side) / 2, (size.height() - side) / 2, side, side});
    const int wantedSide = int(std::ceil(thumbnailSide * pixelRatio));
    reader->setScaledSize({wantedSide, wantedSide});
    QImage image = reader->read();
    image.setDevicePixelRatio(pixelRatio);
    return image;
}

}

LauncherPictures::LauncherPictures(const std::shared_ptr<ClipboardStorage>& storage)
    : m_storage(storage), m_pictures(keptPictures)
{
    m_iconTimer.setSingleShot(true);
    connect(&m_iconTimer, &QTimer::timeout, this, &LauncherPictures::loadIcons);
}

QPixmap LauncherPictures::picture(const UnifiedLauncherResult& result) const
{
    const auto* const item = imageItem(result);
    const QPixmap* const picture = m_pictures.object(item ? item->id : iconName(result));
    return picture ? *picture : QPixmap();
}

void LauncherPictures::load(const QList<UnifiedLauncherResult>& results)
{
    if (std::ranges::any_of(results, [](const auto& result) { return result.template as<ApplicationSearchMatch>(); }))
        noticeNewIcons();
    m_missingIcons.clear();
    m_missingImages.clear();
    const auto note = [this](const QString& key, QStringList& missing) {
        const bool isUnderWay = m_imageTasks.contains(key);
        if (!key.isEmpty() && !m_pictures.contains(key) && !isUnderWay && !missing.contains(key))
            missing.append(key);
    };
    for (const UnifiedLauncherResult& result : results) {
        if (const auto* const item = imageItem(result))
            note(item->id, m_missingImages);
        else if (const QString name = iconName(result); isFile(name))
            note(name, m_missingImages);
        else
            note(name, m_missingIcons);
    }
    if (!m_missingIcons.isEmpty())
        m_iconTimer.start(0ms);
    loadImages();
}

// Whoever installs an application brings its icon along. Qt looks for folders and files of icons only once.
void LauncherPictures::noticeNewIcons()
{
    const QList<InstalledApplication> former = std::exchange(m_applications, InstalledApplications::lastSeen());
    if (m_applications == former)
        return;
    QStringList folders = InstalledApplications::iconFolders() + QIcon::themeSearchPaths();
    folders.removeDuplicates();
    QIcon::setThemeSearchPaths(folders);
    for (const QString& key : m_pictures.keys()) {
        if (m_pictures.object(key)->isNull())
            m_pictures.remove(key);
    }
}

// Icons come from the theme, on the main thread alone, and some take milliseconds to draw.
void LauncherPictures::loadIcons()
{
    QElapsedTimer time;
    time.start();
    while (!m_missingIcons.isEmpty() && time.elapsed() < 4) {
        const QString name = m_missingIcons.takeFirst();
        m_pictures.insert(name, new QPixmap(icon(name, qGuiApp->devicePixelRatio())));
    }
    Q_EMIT changed();
    if (!m_missingIcons.isEmpty())
        m_iconTimer.start(0ms);
}

void LauncherPictures::loadImages()
{
    constexpr int atOnce = 2; // each holds a whole image for a moment, and images can be large
    while (!m_missingImages.isEmpty() && m_imageTasks.size() < atOnce) {
        const QString key = m_missingImages.takeFirst();
        const auto read = [storage = m_storage, key, pixelRatio = qGuiApp->devicePixelRatio()](std::stop_token stop) {
            if (isFile(key))
                return iconFileInTime(key, pixelRatio, stop);
            const auto payload = storage->copyBackPayload(key);
            const auto* const content = payload ? std::get_if<ClipboardCopyBackImage>(&payload->content) : nullptr;
            return content ? thumbnail(content->image.data, pixelRatio) : QImage();
        };
        const auto show = [this, key](std::future<QImage> image) {
            m_imageTasks.erase(key);
            auto picture = std::make_unique<QPixmap>(); // stays null for what can't be shown, so it isn't tried again
            try {
                *picture = QPixmap::fromImage(image.get());
            } catch (const std::exception& error) {
                qWarning("An image can't be shown: %s", error.what());
            }
            m_pictures.insert(key, picture.release());
            Q_EMIT changed();
            loadImages();
        };
        // Not among the computations, which a search would have to wait for.
        m_imageTasks[key] = Background::run(this, Background::Kind::longWait, read, show);
    }
}
