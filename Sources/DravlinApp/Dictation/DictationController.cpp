#include "Dictation/DictationController.h"

#include "Base/Error.h"
#include "Dictation/DictationLanguages.h"
#include "Dictation/DictationStartupDiagnostics.h"
#include "Editors/DesktopErrands.h"
#include "Look/Controls.h"
#include "Look/TextWell.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;
using DictationStartupDiagnostics::mark;

DictationController::DictationController(const SpeechListener& listener)
    : m_listener(listener), m_page({.title = u"Dictation"_s,
                                .heading = u"On-device Dictation"_s,
                                .sentence = u"Choose an on-device Speech locale. Dravlin never falls back to cloud "
                                            "speech recognition."_s,
                                .size = {680, 540},
                                .minimumSize = QSize(460, 420)})
{
    m_language = m_page.add(Controls::choice(u"Language"_s, {}));
    m_language->setToolTip(u"Only languages that report on-device recognition support are listed."_s);
    m_transcript = m_page.add(new TextWell(u"Transcript"_s, TextWell::Kind::editable));
    m_status = m_page.add(
        new StatusLine(u"Microphone and Speech Recognition permissions are requested only after you press Start."_s));
    m_start = Controls::defaultButton(u"Start"_s, [this] { startStopPressed(); });
    m_clear = Controls::button(u"Clear"_s, [this] { clearPressed(); });
    m_page.addRow({m_start, Controls::button(u"Copy"_s, [this] { copyPressed(); }), m_clear});
    QObject::connect(&m_page, &Page::closed, &m_page, [this] {
        if (m_state == State::finishing)
            return; // the microphone is off, and the last words belong to the transcript
        m_recording.cancel();
        setState(State::idle);
    });
}

void DictationController::show()
{
    refreshOnDeviceLanguages();
    m_page.present(&m_page); // where Return is for Start and Stop
}

void DictationController::refreshOnDeviceLanguages()
{
    if (m_state != State::idle)
        return;
    const QStringList localeIDs = m_listener.localeIDs();
    const QString preferred = DictationLanguages::preferredOnDeviceLocaleID(
        localeIDs, selectedLocaleID(), QLocale::system().uiLanguages() + QStringList(QLocale::system().name()));
    m_language->clear();
    for (const QString& localeID : DictationLanguages::sorted(localeIDs))
        m_language->addItem(DictationLanguages::title(localeID), localeID);
    m_language->setCurrentIndex(m_language->findData(preferred));
    setState(State::idle);
    m_status->say(localeIDs.isEmpty()
            ? u"No on-device Speech locale is available on this computer. Cloud dictation remains disabled."_s
            : u"Ready. Permissions are requested only after Start; audio stays on-device."_s);
}

void DictationController::startStopPressed()
{
    if (m_state == State::recording)
        finish();
    else if (m_state == State::idle)
        start();
}

void DictationController::start()
{
    const QString localeID = selectedLocaleID();
    if (localeID.isEmpty())
        return m_status->say(u"Choose an on-device language before starting Dictation."_s);
    DictationStartupDiagnostics::reset();
    if (!m_listener.localeIDs().contains(localeID)) {
        mark(u"recognizer-unsupported"_s);
        return m_status->say(u"The selected language no longer reports on-device recognition support. Refresh "
                             "Dictation and try again."_s);
    }
    m_page.setFocus(); // the controls are about to rest, and would hand the keyboard to whatever comes next
    setState(State::starting);
    m_status->sayWhileWorking(u"Checking permissions…"_s);

    mark(u"capture-configure-begin"_s);
    const auto look = [listener = m_listener](std::stop_token stop) { return listener.hasMicrophone(stop); };
    const auto begin = [this, localeID](std::future<bool> isThere) {
        QString reason = u"No microphone was found."_s;
        try {
            if (isThere.get())
                return listen(localeID);
        } catch (const AnyError& error) {
            qWarning("The sound server doesn't answer: %s", error.what());
            reason = u"The sound server doesn’t answer."_s;
        }
        mark(u"capture-configure-failed"_s);
        setState(State::idle);
        m_status->say(u"Could not configure the microphone safely. "_s + reason);
    };
    m_recording = Background::run(&m_page, Background::Kind::longWait, look, begin);
}

void DictationController::listen(const QString& localeID)
{
    mark(u"capture-configured"_s);
    m_accumulator.reset();
    if (const QString text = m_transcript->text(); !text.isEmpty())
        m_accumulator.committed = {text}; // as the user may have edited it
    m_finish = std::stop_source();

    mark(u"capture-start-begin"_s);
    const auto work = [this, localeID, listener = m_listener, finish = m_finish.get_token()](std::stop_token abandon) {
        const auto pass = [this, abandon](const QString& text) {
            const auto receiveUnlessAbandoned = [this, abandon, text] {
                if (!abandon.stop_requested())
                    receive(text);
            };
            QMetaObject::invokeMethod(QCoreApplication::instance(), receiveUnlessAbandoned, Qt::QueuedConnection);
        };
        return listener.listen(localeID, pass, finish, abandon);
    };
    const auto ended = [this](std::future<std::optional<int>> errorNumber) { listenerEnded(errorNumber.get()); };
    m_recording = Background::run(&m_page, Background::Kind::longWait, work, ended);
}

void DictationController::receive(const QString& text)
{
    if (m_state == State::starting) {
        mark(u"capture-running"_s);
        setState(State::recording);
        m_status->sayWhileWorking(u"Listening locally… no audio is stored or sent to an AI provider."_s);
    }
    if (text.isEmpty())
        return;
    m_accumulator.current.clear(); // the text holds the whole recording, however much of it was guessed anew
    m_transcript->setText(m_accumulator.ingest({text}));
    m_transcript->moveCursor(QTextCursor::End);
}

void DictationController::finish()
{
    mark(u"user-stop"_s);
    setState(State::finishing);
    m_status->sayWhileWorking(u"The microphone is off. Writing down your last words…"_s);
    m_finish.request_stop();
}

void DictationController::listenerEnded(std::optional<int> errorNumber)
{
    const State before = m_state;
    setState(State::idle);
    if (before == State::finishing) {
        m_status->say(m_transcript->text().trimmed().isEmpty() ? u"Dictation stopped; no transcript was captured."_s
                                                               : u"On-device transcript ready."_s);
    } else if (before == State::starting) {
        mark(u"capture-start-failed"_s);
        m_status->say(u"The microphone capture session could not start."_s);
    } else if (errorNumber) {
        mark(u"speech-task-error"_s);
        m_status->say(u"On-device Dictation stopped safely (Speech error %1)."_s.arg(*errorNumber));
    } else {
        mark(u"speech-result-final"_s);
        m_status->say(m_transcript->text().isEmpty() ? u"Dictation finished without a transcript."_s
                                                     : u"On-device transcript ready."_s);
    }
}

void DictationController::copyPressed()
{
    const QString text = m_transcript->text().trimmed();
    if (text.isEmpty())
        return m_status->say(u"There is no transcript to copy."_s);
    DesktopErrands::copy(*m_status, text, u"Transcript copied"_s, u"Could not copy the transcript."_s);
}

void DictationController::clearPressed()
{
    m_transcript->setText({});
    m_status->say(u"Transcript cleared"_s);
}

QString DictationController::selectedLocaleID() const { return m_language->currentData().toString(); }

void DictationController::setState(State state)
{
    m_state = state;
    const bool canStart = state == State::idle && m_language->count() > 0;
    m_language->setEnabled(canStart);
    m_start->setText(state == State::recording ? u"Stop"_s : u"Start"_s);
    m_start->setEnabled(canStart || state == State::recording);
    m_clear->setEnabled(state == State::idle);
    m_transcript->setReadOnly(state != State::idle); // the next words would take a change back
}
