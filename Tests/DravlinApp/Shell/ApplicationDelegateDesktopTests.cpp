#include "GlobalHotKeys.h"
#include "Support/Programs.h"
#include "Support/Testing.h"

#include <QLineEdit>
#include <QTest>

using namespace Qt::StringLiterals;

namespace {

const QString dravlin = qEnvironmentVariable("DRAVLIN_PROGRAMS") + "/Dravlin"_L1;

const QString hotKey = u"⌥ Space"_s;

void press(const QStringList& keys) { outputOf(u"xdotool"_s, QStringList{u"key"_s} + keys); }

QByteArray visibleLaunchers()
{
    return outputOf(u"xdotool"_s, {u"search"_s, u"--onlyvisible"_s, u"--name"_s, u"^Dravlin$"_s});
}

// Dravlin as the user starts it, and a text field of another program: ours.
class ApplicationDelegateDesktopTests : public testing::Test {
protected:
    void SetUp() override
    {
        m_field.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&m_field));
    }
    void TearDown() override
    {
        m_dravlin.terminate();
        EXPECT_TRUE(m_dravlin.waitForFinished(10'000));
        EXPECT_EQ(m_dravlin.exitCode(), 0);
    }

    void start()
    {
        m_dravlin.setReadChannel(QProcess::StandardError);
        m_dravlin.start(dravlin, QStringList());
        ASSERT_TRUE(m_dravlin.waitForStarted());
        // It is ready when nobody else can get its hot key.
        ASSERT_TRUE(comesTrue([] {
            GlobalHotKeys other;
            return errorOf<HotKeyError>([&] { other.add(hotKey, [] {}); }) == HotKeyError::heldByAnotherProgram;
        }));
    }

    QLineEdit m_field;
    QProcess m_dravlin;
};

}

TEST_F(ApplicationDelegateDesktopTests, bringsWhatWasCopiedIntoTheWindowBelow)
{
    start();
    for (const char* text : {"Meet at the old mill", "something else"}) {
        outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s}, text);
        QTest::qWait(700); // the clipboard is looked at four times a second
    }
    EXPECT_EQ(visibleLaunchers(), "");
    press({u"alt+space"_s});
    ASSERT_TRUE(comesTrue([] { return !visibleLaunchers().isEmpty(); }));
    ASSERT_TRUE(comesTrue([this] { return !m_field.isActiveWindow(); }));
    outputOf(u"xdotool"_s, {u"type"_s, u"mill"_s});
    press({u"Return"_s});
    EXPECT_TRUE(comesTrue([this] { return m_field.text() == "Meet at the old mill"_L1; }))
        << m_field.text().toStdString();
    EXPECT_TRUE(comesTrue([] { return visibleLaunchers().isEmpty(); }));
}

TEST_F(ApplicationDelegateDesktopTests, showsItselfWhenItIsStartedAgain)
{
    start();
    outputOf(dravlin, {}); // ends at once
    EXPECT_TRUE(comesTrue([] { return !visibleLaunchers().isEmpty(); }));
}

TEST_F(ApplicationDelegateDesktopTests, showsItselfWhenAnotherProgramHoldsItsKey)
{
    GlobalHotKeys other;
    other.add(hotKey, [] {});
    start();
    EXPECT_TRUE(comesTrue([] { return !visibleLaunchers().isEmpty(); }));
    EXPECT_TRUE(comesTrue([this] { return m_dravlin.peek(1000).contains("belongs to another program"); }));
}
