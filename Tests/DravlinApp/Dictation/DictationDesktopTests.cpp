#include "DravlinApp/Shell/RunningDravlin.h"
#include "Support/TestMicrophone.h"

#include <csignal>

namespace {

class DictationDesktopTests : public RunningDravlin {
protected:
    void TearDown() override { } // each test ends Dravlin in its own way

    const TestMicrophone m_microphone;
};

}

TEST_F(DictationDesktopTests, theMicrophoneClosesWithDravlinHoweverThatEnds)
{
    for (const int signal : {SIGKILL, SIGTERM}) {
        start();
        press(u"alt+shift+d"_s);
        ASSERT_TRUE(comesTrue([] { return activeTitle() == "Dictation"; }));
        xdotool({u"key"_s, u"Tab"_s, u"Tab"_s});
        xdotool({u"type"_s, u"  Ten steps \t\t "_s}); // from the transcript by way of Start to Copy
        EXPECT_TRUE(comesTrue([] {
            return outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s, u"-o"_s}) == "Ten steps";
        }));

        press(u"ctrl+Return"_s);
        ASSERT_TRUE(comesTrue([] { return TestMicrophone::isOpen(); }));
        ::kill(pid_t(m_dravlin.processId()), signal);
        ASSERT_TRUE(m_dravlin.waitForFinished(10'000));
        EXPECT_TRUE(comesTrue([] { return !TestMicrophone::isOpen(); }));
    }
}
