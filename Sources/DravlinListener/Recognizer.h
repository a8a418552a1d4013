#pragma once

#include "SpeechEngine.h"

// Makes text of speech: phrases that a pause has finished, and a guess at the one that is being spoken.
class Recognizer {
public:
    explicit Recognizer(SpeechEngine& engine) : m_engine(engine) { }

    void hear(const std::vector<std::int16_t>& sound);
    void finishPhrase();

    // All that was said. Empty while there are too few words to trust the guess.
    std::string text() const;

private:
    SpeechEngine& m_engine;
    std::string m_finished;
    bool m_isInPhrase = false;
};
