#include "Dictation/DictationController.h"
#include "Dictation/DictationLanguages.h"
#include "Dictation/DictationStartupDiagnostics.h"

#include "Actions/CommandDispatch.h"
#include "Base/Date.h"
#include "Base/Files.h"
#include "Base/UserFolders.h"
#include "DravlinApp/Actions/TestLauncher.h"
#include "DravlinApp/OpenPage.h"
#include "Look/TextWell.h"
#include "Support/TestMicrophone.h"

#include <QComboBox>
#include <QDir>

using namespace Qt::StringLiterals;

namespace {

const QString listening = u"Listening locally… no audio is stored or sent to an AI provider."_s;

// The steps in the log, each of which must have its moment.
QStringList loggedSteps()
{
    QStringList steps;
    for (const QByteArray& line : Files::read(DictationStartupDiagnostics::logFile(), 4096).trimmed().split('\n')) {
        const QStringList parts = QString::fromUtf8(line).split(u' ');
        EXPECT_TRUE(ISO8601::date(parts.at(0))) << line.toStdString();
        steps.append(parts.mid(1).join(u' '));
    }
    return steps;
}

// The window, and the ways of whoever dictates into it.
struct Dictation {
    explicit Dictation(const SpeechListener& listener) : controller(listener) { controller.show(); }

    // Return is for Start and for Stop.
    void press() { QTest::keyClick(window.focusWidget() ? window.focusWidget() : &window, Qt::Key_Return); }
    void start()
    {
        press();
        ASSERT_TRUE(page.says(listening));
    }
    bool writes(const QString& text)
    {
        return QTest::qWaitFor([&] { return transcript.text() == text; }, 30'000);
    }

    DictationController controller;
    const OpenPage page{u"Dictation"_s};
    Page& window = page.page();
    TextWell& transcript = page.control<TextWell>(u"Transcript"_s);
};

// Stands in for the listener, to end as no sound server would at a test's wish. It has a microphone.
SpeechListener scripted(const QByteArray& whileListening)
{
    const QString path = QDir::home().filePath(u"listener"_s);
    Files::write(path, "#!/bin/sh\n[ $# = 0 ] && exit\n" + whileListening);
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return {.program = path};
}

const SpeechListener builtListener{.program = qEnvironmentVariable("DRAVLIN_PROGRAMS") + "/DravlinListener"_L1};
const QString goForward = u"goforward.raw"_s;

}

TEST(DictationTests, addsEachRecordingToWhatIsThere)
{
    const TestMicrophone microphone;
    Dictation dictation(builtListener);
    EXPECT_TRUE(dictation.page.says(u"Ready. Permissions are requested only after Start; audio stays on-device."_s));
    EXPECT_FALSE(microphone.isOpen());
    dictation.start();
    microphone.play(goForward);
    EXPECT_TRUE(dictation.writes(u"go forward ten meters"_s));
    QTest::keyClicks(&dictation.transcript, u"The next words would take this back"_s);
    EXPECT_EQ(dictation.transcript.text(), u"go forward ten meters"_s);
    dictation.window.close();
    EXPECT_TRUE(comesTrue([&] { return !microphone.isOpen(); }));

    dictation.controller.show();
    dictation.start();
    microphone.play(goForward);
    dictation.press();
    EXPECT_TRUE(dictation.page.says(u"On-device transcript ready."_s));
    EXPECT_EQ(dictation.transcript.text(), u"go forward ten meters go forward ten meters"_s);
    EXPECT_TRUE(comesTrue([&] { return !microphone.isOpen(); }));
    EXPECT_EQ(loggedSteps(),
        (QStringList{u"start-pressed"_s, u"capture-configure-begin"_s, u"capture-configured"_s,
            u"capture-start-begin"_s, u"capture-running"_s, u"user-stop"_s}));

    dictation.transcript.selectAll();
    QTest::keyClicks(&dictation.transcript, u"Go:\r"_s);
    dictation.start();
    microphone.play(goForward);
    EXPECT_TRUE(dictation.writes(u"Go:\ngo forward ten meters"_s));
}

TEST(DictationTests, saysHowARecordingEnded)
{
    struct Case {
        QByteArray listener;
        QString status, transcript, lastStep;
    };
    const Case cases[] = {
        {"exit 74", u"The microphone capture session could not start."_s, {}, u"capture-start-failed"_s},
        {"echo; exit 74", u"On-device Dictation stopped safely (Speech error 74)."_s, {}, u"speech-task-error"_s},
        {"echo; echo Hello; kill -SEGV $$", u"On-device Dictation stopped safely (Speech error -1)."_s, u"Hello"_s,
            u"speech-task-error"_s},
        {"echo", u"Dictation finished without a transcript."_s, {}, u"speech-result-final"_s},
        {"echo; echo addie married a more in the; echo had he wed one amiable woman", u"On-device transcript ready."_s,
            u"had he wed one amiable woman"_s, u"speech-result-final"_s},
    };
    for (const auto& [listener, status, transcript, lastStep] : cases) {
        Dictation dictation(scripted(listener));
        dictation.press();
        EXPECT_TRUE(dictation.page.says(status));
        EXPECT_EQ(dictation.transcript.text(), transcript);
        EXPECT_EQ(loggedSteps().last(), lastStep);
        EXPECT_TRUE(dictation.page.button(u"Start"_s).isEnabled());
    }
}

TEST(DictationTests, waitsForTheLastWords)
{
    Dictation dictation(scripted("trap 'echo the last words; exit' TERM; echo; while true; do sleep 0.01; done"));
    dictation.start();
    dictation.press();
    EXPECT_FALSE(dictation.page.button(u"Start"_s).isEnabled());
    EXPECT_EQ(dictation.transcript.text(), QString());
    dictation.window.close(); // the microphone is off already
    ASSERT_TRUE(dictation.page.says(u"On-device transcript ready."_s));
    EXPECT_EQ(dictation.transcript.text(), u"the last words"_s);
}

TEST(DictationTests, doesNotWaitForThemForEver)
{
    SpeechListener listener = scripted("trap '' TERM; echo; while true; do sleep 0.01; done");
    listener.timeForLastWords = std::chrono::milliseconds(100);
    Dictation hanging(listener);
    hanging.start();
    hanging.press();
    EXPECT_TRUE(hanging.page.says(u"Dictation stopped; no transcript was captured."_s));
}

TEST(DictationTests, hearsNothingMoreOfARecordingThatWasClosed)
{
    Dictation dictation(scripted("echo; while true; do echo again; done"));
    dictation.start();
    ASSERT_TRUE(dictation.writes(u"again"_s));
    dictation.window.close();
    dictation.page.button(u"Clear"_s).click();
    QTest::qWait(100);
    EXPECT_EQ(dictation.transcript.text(), QString());
    EXPECT_EQ(dictation.page.status(), u"Transcript cleared"_s);

    // Nor does one begin that was closed before.
    dictation.controller.show();
    dictation.press();
    dictation.window.close();
    QTest::qWait(100);
    EXPECT_EQ(dictation.transcript.text(), QString());
    EXPECT_EQ(loggedSteps().last(), u"capture-configure-begin"_s);
}

TEST(DictationTests, opensFromItsCommandButNeedsAnEngine)
{
    TestLauncher launcher;
    performCommand(launcher, CommandID{u"ai.dictate"_s});
    EXPECT_EQ(launcher.state, TestLauncher::State::hidden);
    EXPECT_EQ(launcher.model().statusMessage(), u"Dictation opened — microphone is off until Start"_s);

    const OpenPage page(u"Dictation"_s); // whose listener isn't installed beside the tests
    EXPECT_TRUE(page.page().isVisible());
    EXPECT_EQ(page.status(),
        u"No on-device Speech locale is available on this computer. Cloud dictation remains disabled."_s);
    EXPECT_FALSE(page.button(u"Start"_s).isEnabled() || page.control<QComboBox>(u"Language"_s).isEnabled());
}

TEST(DictationTests, needsAMicrophone)
{
    qputenv("PULSE_SERVER", "unix:/nowhere");
    Dictation dictation(builtListener);
    dictation.press();
    EXPECT_TRUE(dictation.page.says(u"Could not configure the microphone safely. No microphone was found."_s));
    EXPECT_EQ(loggedSteps().last(), u"capture-configure-failed"_s);
    dictation.page.button(u"Copy"_s).click();
    EXPECT_EQ(dictation.page.status(), u"There is no transcript to copy."_s);
}

TEST(DictationLanguagesTests, prefersWhatTheUserChoseAndThenWhatTheySpeak)
{
    const QStringList available = {u"en_US"_s, u"en_GB"_s, u"de_DE"_s};
    const std::tuple<QString, QStringList, QString> cases[] = {
        {u"en_US"_s, {u"de"_s}, u"en_US"_s},
        {u"fr_FR"_s, {u"C"_s, u"it"_s, u"en-US"_s, u"de"_s}, u"en_US"_s},
        {{}, {u"de-AT"_s, u"en-US"_s}, u"de_DE"_s},
        {{}, {u"en-AU"_s}, u"en_GB"_s},
        {{}, {u"C"_s}, u"de_DE"_s},
    };
    for (const auto& [previous, languages, preferred] : cases)
        EXPECT_EQ(DictationLanguages::preferredOnDeviceLocaleID(available, previous, languages), preferred);
    EXPECT_EQ(DictationLanguages::preferredOnDeviceLocaleID({}, u"en_US"_s, {u"en-US"_s}), QString());
    EXPECT_EQ(DictationLanguages::title(u"de_DE"_s), u"Deutsch (Deutschland) — de_DE • On-device"_s);
}

TEST(DictationStartupDiagnosticsTests, holdsStepsAloneAndNeverStandsInTheWay)
{
    using namespace DictationStartupDiagnostics;
    QDir(UserFolders::state()).removeRecursively();
    mark(u"user-stop"_s);
    for (const QString& text : {u"Hello"_s, u"two words"_s, u"user-stop\n"_s, QString()})
        mark(text);
    EXPECT_EQ(loggedSteps(), QStringList(u"user-stop"_s));
    reset();
    EXPECT_EQ(loggedSteps(), QStringList(u"start-pressed"_s));

    ASSERT_TRUE(QFile::remove(logFile()) && QDir().mkpath(logFile()));
    reset();
    mark(u"user-stop"_s);
}
