#pragma once

#include "Belongings.h"
#include "Desktop/ApplicationWindows.h"
#include "Dice.h"
#include "InputMethod.h"
#include "Records.h"
#include "Sight.h"
#include "Support/ClipboardOwner.h"
#include "Support/DesktopUser.h"
#include "Support/Programs.h"
#include "Support/RunningBuild.h"
#include "Tray.h"

#include <QElapsedTimer>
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
    QList<Unfinished> unfinished; // what they have left with Escape, the latest last

    // Keys pressed together, such as "ctrl+shift+p". They let go of either end first.
    void press(const QString& chord);
    // At the speed of a hand, or faster; sometimes with a slip that they mend.
    void type(const QString& text);
    // What they type from now on, until a letter wants another one. What an input method still holds is finished.
    void write(InputMethod::Script script);
    void click(const SeenControl& control);
    void click(const QString& name); // of a field, a button or a row of the window in front
    // Where one click is enough, some people click twice.
    void push(const SeenControl& control);
    void push(const QString& name);
    void openTrayMenu();
    void turnWheel(const SeenControl& over, int clicks); // down, or up where negative
    void hesitate(); // half a second at most
    void wait(int milliseconds);

    // Another program's window, into which they write their letter.
    void goToLetter();
    bool isAtLetter() const;
    void clickOn(const QWidget& window); // of another program
    void placeLetter(const QRect& place);
    QRect placeOfLetter() const { return m_letter.geometry(); }
    void restFromCopying(); // as long as hands need until they copy again
    // Copies something in another program. A text is the format "UTF8_STRING".
    void copy(
        const QMap<QByteArray, QByteArray>& formats, ClipboardOwner::Manner manner = ClipboardOwner::Manner::honest);
    // And expects it in the history.
    void copyText(const QString& text, ClipboardOwner::Manner manner = ClipboardOwner::Manner::honest);
    void closeCopyingProgram();
    // Expects this behind the rest of the letter. Now and then they write on as soon as it stands there.
    void expectInLetter(const QString& text);

    // Dravlin's window that has the keyboard. Complains where there is none.
    SeenWindow sees();
    SeenWindow reads(); // the same once nothing moves any more
    std::optional<SeenWindow> glances() const; // nothing where there is none at the moment
    std::optional<SeenWindow> windowInFront() const; // the same without its controls, which takes less time
    QString whereTheyAre() const; // the title of the window in front, whichever program's
    void waitForWindow(const QString& title);
    bool isOnScreen(const QString& title) const; // one of Dravlin's, in front or not
    // Waits until it is so, and complains where it doesn't come.
    void expect(const char* what, const std::function<bool()>& condition)
    {
        expect(what, condition, [this] { return whatIsSeen(); });
    }
    template <typename Details>
    void expect(const char* what, const std::function<bool()>& condition, Details details)
    {
        qint64 patience = 10'000; // in milliseconds
        constexpr qint64 mostForOneLook = 100; // one that takes longer shows how busy the machine is
        QElapsedTimer time;
        time.start();
        while (!condition()) {
            if (patience <= 0)
                throw Complaint{QString::fromUtf8(what), details()};
            wait(5);
            patience -= std::min(time.restart(), mostForOneLook);
        }
    }

    // Whatever form or question is open, they leave before.
    void openLauncher();
    // Leaves the window in front. The keyboard has to go where they were before.
    void leave();
    // Presses Escape until they are back at the letter, whatever has opened.
    void putAway();

    void startDravlin();
    void startDravlinAgain(); // though it runs, as those do whose desktop keeps Alt+Space to itself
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
    void closeDialogs();
    std::optional<SeenWindow> seenIfInFront(std::optional<SeenWindow> (*see)(qint64 processID)) const;
    void typeOne(QChar character, int pause);
    void clickAt(QPoint place, DesktopUser::Button button = DesktopUser::left);
    SeenControl awaitControl(const QString& name);
    void noteWhere();
    QString whatIsSeen() const;

    const Build m_build;
    DesktopUser m_hands;
    const Tray m_tray;
    std::unique_ptr<RunningBuild> m_dravlin;
    std::unique_ptr<ClipboardOwner> m_copy;
    QPlainTextEdit m_letter;
    std::optional<InputMethod::Script> m_script; // unknown after the day before
    QElapsedTimer m_sinceClipboardChange;
    QElapsedTimer m_sinceEnter;
    QStringList m_visited; // the titles of the windows where they pressed keys, the latest last
    QStringList m_diary;
};
