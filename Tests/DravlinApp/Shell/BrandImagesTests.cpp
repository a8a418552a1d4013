#include "Support/Testing.h"

#include <QIcon>

using namespace Qt::StringLiterals;

// A missing one would leave a hole in the tray, and nothing else would tell.
TEST(BrandImagesTests, areBuiltIn)
{
    for (const QString& name : {u"com.quenzel.dravlin"_s, u"com.quenzel.dravlin-tray"_s}) {
        const QImage picture = QIcon(":/"_L1 + name + ".svg"_L1).pixmap(24).toImage();
        ASSERT_FALSE(picture.isNull()) << name.toStdString();
        EXPECT_GT(qAlpha(picture.pixel(picture.rect().center())), 0) << name.toStdString();
    }
}
