#pragma once

#include "Background/Background.h"
#include "Look/Page.h"
#include "Media/SpeechListener.h"
#include "Workspace/DictationTranscriptAccumulator.h"

class QComboBox;
class QPushButton;
class TextWell;

// The dictation window. The microphone is open only between Start and Stop, and closing the window closes it too; the
// transcript stays for the next time.
class DictationController {
public:
    explicit DictationController(const SpeechListener& listener = {});

    void show();

private:
    enum class State { idle, starting, recording, finishing };

    void refreshOnDeviceLanguages();
    void startStopPressed();
    void start();
    void listen(const QString& localeID);
    void receive(const QString& text);
    void finish();
    void listenerEnded(std::optional<int> errorNumber);
    void copyPressed();
    void clearPressed();

    QString selectedLocaleID() const;
    void setState(State state);

    const SpeechListener m_listener;
    State m_state = State::idle;
    DictationTranscriptAccumulator m_accumulator;
    std::stop_source m_finish;
    Background::Task m_recording; // calling it off drops whatever it still has to say

    Page m_page;
    QComboBox* m_language;
    TextWell* m_transcript;
    StatusLine* m_status;
    QPushButton* m_start;
    QPushButton* m_clear;
};
