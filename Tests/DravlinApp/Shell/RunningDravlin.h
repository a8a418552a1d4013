#pragma once

#include "Settings/FirstRunExperienceStore.h"
#include "Support/Programs.h"
#include "Support/Testing.h"

#include <QLineEdit>
#include <QStyleHints>
#include <QTest>

using namespace Qt::StringLiterals;

inline const QString dravlin = qEnvironmentVariable("DRAVLIN_PROGRAMS") + "/Dravlin"_L1;

inline QByteArray xdotool(const QStringList& arguments) { return outputOf(u"xdotool"_s, arguments).trimmed(); }
inline void press(const QString& chord) { xdotool({u"key"_s, chord}); }
inline void type(const QString& text) { xdotool({u"type"_s, text}); }
inline QByteArray activeWindow() { return xdotool({u"getactivewindow"_s}); }
inline QByteArray activeTitle() { return xdotool({u"getactivewindow"_s, u"getwindowname"_s}); }

inline bool opens()
{
    return comesTrue([] { return activeTitle() == "Dravlin"; });
}

// Dravlin as the user starts it, and a text field of another program: ours.
class RunningDravlin : public testing::Test {
protected:
    void SetUp() override
    {
        FirstRunExperienceStore().markCompleted(); // else the welcome would take the keyboard
        m_field.setWindowTitle(u"Another program"_s);
        m_field.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&m_field));
    }
    void TearDown() override { quit(); }

    void quit() // whatever it is doing
    {
        m_dravlin.terminate();
        EXPECT_TRUE(m_dravlin.waitForFinished(3'000));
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

    // A second Return at once would answer nothing that has come since the first.
    static void readQuestion() { QTest::qWait(QGuiApplication::styleHints()->mouseDoubleClickInterval()); }

    // For another of Dravlin's. The user's own may have the keyboard for a moment between two of them.
    void pressToLeaveWindow(const QString& chord) const
    {
        const QByteArray left = activeWindow();
        const QByteArray field = QByteArray::number(m_field.winId());
        press(chord);
        EXPECT_TRUE(comesTrue([&] {
            return !QList{QByteArray(), left, field}.contains(activeWindow());
        })) << chord.toStdString();
        readQuestion();
    }

    void openDialogOf(const QString& typed)
    {
        press(u"alt+space"_s);
        ASSERT_TRUE(opens());
        m_panel = activeWindow();
        type(typed);
        pressToLeaveWindow(u"Return"_s);
    }

    testing::AssertionResult fieldHolds(const QString& text) const
    {
        if (comesTrue([&] { return m_field.text() == text; }))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "it holds: " << m_field.text().toStdString();
    }

    QLineEdit m_field;
    QProcess m_dravlin;
    QByteArray m_panel;
};
