#include "Rows/LauncherPictures.h"

#include "Base/Files.h"
#include "DravlinApp/Launcher/LauncherTesting.h"

#include <QBitmap>
#include <QBuffer>
#include <QIcon>
#include <QPainter>
#include <QTest>

#include <sys/stat.h>

using namespace Qt::StringLiterals;

class LauncherPicturesTests : public LauncherTesting {
protected:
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
        ApplicationSearchMatch match;
        match.application.iconName = name;
        const UnifiedLauncherResult result{match};
        EXPECT_TRUE(pictures.picture(result).isNull());
        pictures.load({result});
        EXPECT_TRUE(QTest::qWaitFor([&] { return !pictures.picture(result).isNull(); })) << name.toStdString();
        EXPECT_EQ(pictures.picture(result).deviceIndependentSize(), QSizeF(32, 32));
    }
}

TEST_F(LauncherPicturesTests, showTheLettersInIcons)
{
    const QString path = folder.filePath(u"letters.svg"_s);
    Files::write(path,
        "<svg xmlns='http://www.w3.org/2000/svg' width='48' height='48'>"
        "<text y='40'><tspan font-size='40'>X</tspan></text></svg>");
    ApplicationSearchMatch match;
    match.application.iconName = path;
    const UnifiedLauncherResult result{match};
    pictures.load({result});
    ASSERT_TRUE(QTest::qWaitFor([&] { return !pictures.picture(result).isNull(); }));
    EXPECT_GT(QRegion(pictures.picture(result).mask()).boundingRect().height(), 10);
}

// As one on a disk that is out of reach.
TEST_F(LauncherPicturesTests, waitForNoIconThatHangs)
{
    const auto rowWith = [](const QString& icon) {
        ApplicationSearchMatch match;
        match.application.iconName = icon;
        return UnifiedLauncherResult{match};
    };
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
