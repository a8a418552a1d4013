#include "Desktop/FocusedText.h"

#include "DravlinApp/Shell/RunningDravlin.h"
#include "Support/ScreenReader.h"

using Kind = FocusedText::Kind;

// Here Dravlin is the other program. Its launcher doesn't tell that it has lost the keyboard to a field of ours.
class FocusedTextDesktopTests : public RunningDravlin { };

TEST_F(FocusedTextDesktopTests, tellsWhetherSomebodyIsWritingInAnotherProgram)
{
    qputenv("QT_LINUX_ACCESSIBILITY_ALWAYS_ON", "1");
    const ScreenReader reader; // ready once our field can tell that it gets the keyboard
    const FocusedText listening;
    start();
    const auto isWriting = [] {
        FocusedText::remember(); // without the editor, as it is on X11, and the next may tell nothing
        return FocusedText::now() == Kind::editor && FocusedText::before() == Kind::unknown;
    };
    // It takes a moment to begin, and may tell of its field before it has a window.
    for (int attempt = 0; attempt < 10 && !isWriting(); ++attempt) {
        press(u"Escape"_s);
        ASSERT_TRUE(givesWay());
        press(u"alt+space"_s);
        ASSERT_TRUE(opens());
        std::ignore = QTest::qWaitFor(isWriting, 1'000);
    }
    EXPECT_TRUE(isWriting());
    EXPECT_EQ(FocusedText::processBefore(), m_dravlin.processId());
    press(u"Escape"_s);
    ASSERT_TRUE(givesWay());
    m_field.clearFocus();
    m_field.setFocus();
    EXPECT_TRUE(comesTrue([] { return FocusedText::now() == Kind::unknown; })) << "our own field counts";
}
