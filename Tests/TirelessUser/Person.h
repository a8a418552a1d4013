#pragma once

#include "Belongings.h"
#include "Desktop/ApplicationWindows.h"
#include "Dice.h"
#include "Sight.h"
#include "Support/ClipboardOwner.h"
#include "Support/DesktopUser.h"
#include "Support/Programs.h"
#include "Support/RunningBuild.h"

#include <QPlainTextEdit>

// Something that a person doesn't get as they expect it. It ends their day.
struct Complaint {
    QString what; // the same for the same fault
    QString details = {};
};

// Somebody at a desktop with Dravlin on it: what they do, what they see and what they remember. All that they do stands
// in a diary, for whoever has to see the fault after them.
class Person {
public:
    // The files stand in ~/Projects, without ".txt".
    Person(const QString& dravlin, const QStringList& files);

    Dice dice{0};
    Belongings expected;
    const QStringList files;
    QStringList secrets; // texts that no file of Dravlin's may hold

    // Keys pressed together, such as "ctrl+shift+p".
    void press(const QString& chord);
    // At the speed of a hand, or faster; sometimes with a slip that they mend.
    void type(const QString& text);
    void click(const SeenControl& control);
    void turnWheel(int clicks); // down, or up where negative
    void hesitate(); // half a second at most

    // Another program's window, into which they write their letter.
    void goToLetter();
    // Copies something in another program. A text is the format "UTF8_STRING".
    void copy(
        const QMap<QByteArray, QByteArray>& formats, ClipboardOwner::Manner manner = ClipboardOwner::Manner::honest);

    // Dravlin's window that has the keyboard. Complains where there is none.
    SeenWindow sees();
    // Waits until it is so, and complains where it doesn't come.
    template <typename Condition>
    void expect(const char* what, Condition condition)
    {
        if (!comesTrue(condition))
            throw Complaint{QString::fromUtf8(what), whatIsSeen()};
    }

    void openLauncher();
    // Leaves the window in front. The keyboard has to go where they were before.
    void leave();

    void startDravlin();
    // As when the session ends, or as when the power fails.
    void quitDravlin();
    void killDravlin();
    bool isDravlinRunning() const { return m_dravlin->isRunning(); }
    bool doesDravlinAnswer() const;

    // What they have, as it is.
    Belongings present() const;

    void note(const QString& deed);
    const QStringList& diary() const { return m_diary; }

private:
    void noteWhere();
    QString whatIsSeen() const;

    const Build m_build;
    DesktopUser m_hands;
    std::unique_ptr<RunningBuild> m_dravlin;
    std::unique_ptr<ClipboardOwner> m_copy;
    QPlainTextEdit m_letter;
    QList<ApplicationWindow> m_visited; // where they pressed keys, the latest last
    QStringList m_diary;
};
