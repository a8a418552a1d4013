#include "Look/Style/Symbols.h"

#include "Support/Testing.h"

#include <QImage>

using namespace Qt::StringLiterals;

// The theme draws it in white on a triangle of another colour.
TEST(SymbolsTests, keepTheSignOnAFilledShape)
{
    const QImage shield = Symbols::pixmap(u"exclamationmark.shield"_s, 22, Qt::blue, 1).toImage();
    EXPECT_EQ(shield.pixelColor(13, 17), QColor(Qt::blue));
    EXPECT_LT(shield.pixelColor(15, 14).alpha(), 30);
}
