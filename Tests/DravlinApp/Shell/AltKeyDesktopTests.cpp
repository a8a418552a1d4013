#include "Shell/AltKey.h"

#include <gtest/gtest.h>

#include <QLineEdit>
#include <QTest>

// On a busy computer, a key that was held goes on starting Dravlin for a while.
TEST(AltKeyDesktopTests, tellsLateStartsFromANewPress)
{
    QLineEdit field;
    field.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&field));
    int presses = 0;
    const auto count = [&] { ++presses; };
    {
        AltKey key(count); // has opened this window, and is still held
        EXPECT_FALSE(key.hasStarted());
        EXPECT_TRUE(key.hasStarted());
        EXPECT_EQ(presses, 0);
    }
    for (const bool isHeld : {true, false}) {
        AltKey key(count);
        presses = 0;
        QTest::keyPress(&field, Qt::Key_Alt);
        EXPECT_TRUE(key.hasStarted());
        EXPECT_EQ(presses, 0) << "it may repeat itself";
        QTest::qWait(isHeld ? 500 : 0);
        QTest::keyRelease(&field, Qt::Key_Alt);
        EXPECT_EQ(presses, 1);
        EXPECT_EQ(key.hasStarted(), isHeld) << "a quick second press counts";
        EXPECT_EQ(presses, 1);
    }
}
