#include "DravlinApp/Shell/RunningDravlin.h"

#include "Support/ScreenReader.h"

using namespace Qt::StringLiterals;

using ScreenReaderDesktopTests = RunningDravlin;

TEST_F(ScreenReaderDesktopTests, hearsWhatReturnWouldTakeAndWhatBecameOfIt)
{
    start();
    ScreenReader reader; // switched on when Dravlin has long been running
    press(u"alt+space"_s);
    EXPECT_TRUE(reader.hears(u"Nothing here yet"_s));
    type(u"zzz"_s);
    EXPECT_TRUE(reader.hears(u"No matches"_s));
    press(u"ctrl+a"_s);
    type(u"4+3"_s);
    EXPECT_TRUE(reader.hears(u"7, 4+3  •  Local calculation, Calc"_s));
    press(u"ctrl+Return"_s);
    EXPECT_TRUE(reader.hears(u"Calculation copied"_s));
    for (const QString& key : {u"ctrl+1"_s, u"ctrl+1"_s}) { // where the selected row stays the same
        press(key);
        EXPECT_TRUE(reader.hears(u"Clipboard"_s));
    }
}

TEST_F(ScreenReaderDesktopTests, hearsWhichItemOfAClosedChoiceTheKeysHaveReached)
{
    start();
    ScreenReader reader;
    pressToLeaveWindow(u"alt+shift+comma"_s);
    EXPECT_TRUE(reader.hears(u"General"_s));
    xdotool({u"key"_s, u"Right"_s, u"Right"_s, u"Tab"_s}); // to the theme
    EXPECT_TRUE(reader.hears(u"System"_s));
    press(u"Down"_s);
    EXPECT_TRUE(reader.hears(u"Light"_s));
}
