#include "Rows/LauncherPictures.h"

#include "Base/Files.h"
#include "DravlinApp/Launcher/LauncherTesting.h"

#include <QBitmap>
#include <QBuffer>
#include <QIcon>
#include <QPainter>
#include <QSignalSpy>
#include <QStandardPaths>
#include <QTest>

#include <fcntl.h>
#include <sys/stat.h>

using namespace Qt::StringLiterals;

class LauncherPicturesTests : public LauncherTesting {
protected:
    static UnifiedLauncherResult rowWith(const QString& icon)
    {
        ApplicationSearchMatch match;
        match.application.iconName = icon;
        return {match};
    }

    UnifiedLauncherResult shown(const QByteArray& image) { return {storage->item(copyImage(image)).value()}; }

    static QByteArray png(const QImage& image)
    {
        QByteArray data;
        QBuffer buffer(&data);
        image.save(&buffer, "PNG");
        return data;
    }

    LauncherPictures pictures{storage};
};

TEST_F(LauncherPicturesTests, showTheMiddleOfCopiedImages)
{
    QImage wide(4'000, 100, QImage::Format_RGB32);
    wide.fill(Qt::red);
    QPainter(&wide).fillRect(1'950, 0, 100, 100, Qt::blue);

    // What can't be shown doesn't keep the others waiting, and isn't tried again.
    QList<UnifiedLauncherResult> results;
    for (int number = 0; number < 10; ++number)
        results.append(shown("no image " + QByteArray::number(number)));
    results.append(shown(png(wide)));

    int changes = 0;
    const auto paint = [&] {
        ++changes;
        pictures.load(results);
    };
    QObject::connect(&pictures, &LauncherPictures::changed, &pictures, paint, Qt::QueuedConnection);
    pictures.load(results);
    const auto thumbnail = [&] { return pictures.picture(results.last()); };
    EXPECT_TRUE(QTest::qWaitFor([&] { return !thumbnail().isNull(); }));
    EXPECT_EQ(thumbnail().deviceIndependentSize(), QSizeF(42, 42));
    EXPECT_EQ(thumbnail().toImage().pixelColor(2, 20), QColor(Qt::blue));
    EXPECT_TRUE(pictures.picture(results.first()).isNull());

    EXPECT_TRUE(QTest::qWaitFor([&] { return changes == results.size(); }));
    QTest::qWait(50);
    EXPECT_EQ(changes, results.size()) << "each is made once";
}

TEST_F(LauncherPicturesTests, showTheIconsOfApplications)
{
    const QString path = folder.filePath(u"icon.png"_s);
    QImage image(64, 64, QImage::Format_RGB32);
    image.fill(Qt::green);
    ASSERT_TRUE(image.save(path));

    QIcon::setThemeName(u"hicolor"_s);
    QIcon::setFallbackSearchPaths({folder.path()});
    for (const QString& name : {path, u"icon"_s, u"icon.png"_s}) {
        const UnifiedLauncherResult result = rowWith(name);
        EXPECT_TRUE(pictures.picture(result).isNull());
        pictures.load({result});
        EXPECT_TRUE(QTest::qWaitFor([&] { return !pictures.picture(result).isNull(); })) << name.toStdString();
        EXPECT_EQ(pictures.picture(result).deviceIndependentSize(), QSizeF(32, 32));
    }
}

TEST_F(LauncherPicturesTests, showWhatAFileIsWhereTheThemeLacksItsKind)
{
    QImage image(32, 32, QImage::Format_RGB32);
    image.fill(Qt::green);
    ASSERT_TRUE(image.save(folder.filePath(u"x-office-presentation.png"_s)));
    QIcon::setThemeName(u"hicolor"_s);
    QIcon::setFallbackSearchPaths({folder.path()});
    FileSearchMatch talk;
    talk.item.name = u"talk.pptx"_s;
    pictures.load({{talk}});
    EXPECT_TRUE(QTest::qWaitFor([&] { return !pictures.picture({talk}).isNull(); }));
}

TEST_F(LauncherPicturesTests, findTheIconOfWhatIsInstalledMeanwhile)
{
    const UnifiedLauncherResult row = rowWith(u"fresh"_s);
    QIcon::setThemeName(u"hicolor"_s);
    InstalledApplications::all();
    QSignalSpy changes(&pictures, &LauncherPictures::changed);
    pictures.load({row});
    EXPECT_TRUE(changes.wait());
    EXPECT_TRUE(pictures.picture(row).isNull());

    const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    const QString theme = data + "/icons/hicolor"_L1; // nor was there any such folder
    Files::createFolder(theme + "/32x32"_L1);
    Files::write(theme + "/index.theme"_L1, "[Icon Theme]\nName=Hicolor\nDirectories=32x32\n[32x32]\nSize=32\n");
    QImage image(32, 32, QImage::Format_RGB32);
    image.fill(Qt::green);
    ASSERT_TRUE(image.save(theme + "/32x32/fresh.png"_L1));
    Files::createFolder(data + "/applications"_L1);
    Files::write(data + "/applications/fresh.desktop"_L1, "[Desktop Entry]\nType=Application\nName=Fresh\nExec=sh\n");
    InstalledApplications::all();
    pictures.load({row});
    EXPECT_TRUE(QTest::qWaitFor([&] { return !pictures.picture(row).isNull(); }));
}

TEST_F(LauncherPicturesTests, showTheLettersInIcons)
{
    const QString path = folder.filePath(u"letters.svg"_s);
    Files::write(path,
        "<svg xmlns='http://www.w3.org/2000/svg' width='48' height='48'>"
        "<text y='40'><tspan font-size='40'>X</tspan></text></svg>");
    const UnifiedLauncherResult result = rowWith(path);
    pictures.load({result});
    ASSERT_TRUE(QTest::qWaitFor([&] { return !pictures.picture(result).isNull(); }));
    EXPECT_GT(QRegion(pictures.picture(result).mask()).boundingRect().height(), 10);
}

// It may name a file that nobody ever writes, and Qt would wait for that with all pictures.
TEST_F(LauncherPicturesTests, takeNoDrawingForACopiedImage)
{
    const QString silent = folder.filePath(u"silent"_s);
    ASSERT_EQ(::mkfifo(QFile::encodeName(silent).constData(), S_IRWXU), 0);
    const UnifiedLauncherResult drawing =
        shown("<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' width='9' height='9'>"
              "<rect width='9' height='9'/><image xlink:href='"
            + QFile::encodeName(silent) + "' width='9' height='9'/></svg>");
    QSignalSpy changes(&pictures, &LauncherPictures::changed);
    pictures.load({drawing});
    EXPECT_TRUE(changes.wait());
    EXPECT_TRUE(pictures.picture(drawing).isNull());
    const Descriptor writer(::open(QFile::encodeName(silent).constData(), O_WRONLY | O_NONBLOCK)); // ends the wait
}

// As one on a disk that is out of reach.
TEST_F(LauncherPicturesTests, waitForNoIconThatHangs)
{
    const QString silent = folder.filePath(u"silent.png"_s);
    ASSERT_EQ(::mkfifo(QFile::encodeName(silent).constData(), S_IRWXU), 0);
    const QString path = folder.filePath(u"icon.png"_s);
    QImage image(32, 32, QImage::Format_RGB32);
    image.fill(Qt::green);
    ASSERT_TRUE(image.save(path));
    pictures.load({rowWith(silent), rowWith(silent + "/no/file"_L1), rowWith(path)});
    EXPECT_TRUE(QTest::qWaitFor([&] { return !pictures.picture(rowWith(path)).isNull(); }));
    EXPECT_TRUE(pictures.picture(rowWith(silent)).isNull());
}
