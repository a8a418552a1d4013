#include "Desktop/GlobalHotKeys.h"
#include "DravlinApp/Viewer.h"
#include "Support/Programs.h"
#include "Support/Testing.h"

#include <QLineEdit>
#include <QTest>

using namespace Qt::StringLiterals;

namespace {

const QString dravlin = qEnvironmentVariable("DRAVLIN_PROGRAMS") + "/Dravlin"_L1;

QByteArray xdotool(const QStringList& arguments) { return outputOf(u"xdotool"_s, arguments).trimmed(); }
void press(const QString& chord) { xdotool({u"key"_s, chord}); }
QByteArray activeTitle() { return xdotool({u"getactivewindow"_s, u"getwindowname"_s}); }

bool opens()
{
    return comesTrue([] { return activeTitle() == "Dravlin"; });
}

// Dravlin as the user starts it, and a text field of another program: ours.
class ApplicationDelegateDesktopTests : public testing::Test {
protected:
    void SetUp() override
    {
        m_field.setWindowTitle(u"Another program"_s);
        m_field.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&m_field));
    }
    void TearDown() override
    {
        m_dravlin.terminate();
        EXPECT_TRUE(m_dravlin.waitForFinished(10'000));
        EXPECT_EQ(m_dravlin.exitCode(), 0);
    }

    // It is ready when it answers a second start with its launcher.
    void start()
    {
        m_dravlin.start(dravlin, QStringList());
        ASSERT_TRUE(windowComes(u"Dravlin"_s));
        outputOf(dravlin, {});
        ASSERT_TRUE(opens());
        press(u"Escape"_s);
        ASSERT_TRUE(givesWay());
    }

    bool givesWay() const
    {
        return comesTrue([this] {
            return activeTitle() == m_field.windowTitle().toUtf8()
                && xdotool({u"search"_s, u"--onlyvisible"_s, u"--name"_s, u"^(Dravlin|Another program)$"_s})
                == QByteArray::number(m_field.winId());
        });
    }

    void run(const QString& typed)
    {
        press(u"alt+space"_s);
        ASSERT_TRUE(opens());
        xdotool({u"type"_s, typed});
        press(u"Return"_s);
        EXPECT_TRUE(givesWay()) << typed.toStdString();
    }

    QLineEdit m_field;
    QProcess m_dravlin;
};

}

TEST_F(ApplicationDelegateDesktopTests, pastesIntoTheWindowBelow)
{
    start();
    for (const char* text : {"Meet at the old mill at ", "something else"}) {
        outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s}, text);
        QTest::qWait(1000); // the clipboard is looked at four times a second
    }
    run(u"mill"_s);
    run(u"2*6"_s);
    EXPECT_TRUE(comesTrue([this] { return m_field.text() == "Meet at the old mill at 12"_L1; }))
        << m_field.text().toStdString();
}

TEST_F(ApplicationDelegateDesktopTests, listsACopyThatIsRecordedWhileTheLauncherIsOpen)
{
    start();
    press(u"alt+space"_s);
    ASSERT_TRUE(opens());
    xdotool({u"type"_s, u"clip: zebra"_s});
    outputOf(u"xclip"_s, {u"-selection"_s, u"clipboard"_s}, "zebra crossing");
    EXPECT_TRUE(comesTrue([this] {
        press(u"Return"_s); // does nothing until the row has come
        return m_field.text() == "zebra crossing"_L1;
    }));
}

TEST_F(ApplicationDelegateDesktopTests, opensApplicationsAndFiles)
{
    const Viewer viewer;
    const QString file = QDir::homePath() + "/Projects/trip/packing list.txt"_L1;
    writeFile(file, "socks");
    start();
    run(u"ogle"_s);
    EXPECT_TRUE(viewer.hasOpened({}));
    run(u"packing"_s);
    EXPECT_TRUE(viewer.hasOpened(file));
}

TEST_F(ApplicationDelegateDesktopTests, reportsAKeyThatAnotherProgramHoldsAndTakesItOnceItIsFree)
{
    std::optional<GlobalHotKeys> other(std::in_place);
    other->add(u"⌥ Space"_s, [] {});
    m_dravlin.start(dravlin, QStringList());
    ASSERT_TRUE(opens()) << "there is no tray here to say it";
    EXPECT_TRUE(m_dravlin.readAllStandardError().contains("Alt+Space belongs to another program."));
    press(u"Escape"_s);
    ASSERT_TRUE(givesWay());
    press(u"alt+shift+c"_s);
    EXPECT_TRUE(comesTrue([] { return activeTitle() == "AI Chat"; })) << "the other keys work";
    press(u"Escape"_s);
    ASSERT_TRUE(givesWay());

    other.reset();
    outputOf(dravlin, {});
    ASSERT_TRUE(opens());
    press(u"Escape"_s);
    ASSERT_TRUE(givesWay());
    press(u"alt+space"_s);
    EXPECT_TRUE(opens());
}
