#pragma once

#include <pocketsphinx.h>

#include <cstdint>
#include <string>
#include <vector>

// Makes text of speech: phrases that a pause has finished, and a guess at the one that is being spoken.
class Recognizer {
public:
    // Reads the model, which takes a while. A damaged one can end the process.
    Recognizer(const char* acousticModel, const char* languageModel, const char* dictionary);

    bool isReady() const { return m_decoder; }
    void hear(const std::vector<std::int16_t>& sound);
    void finishPhrase();

    // All that was said. Empty while there are too few words to trust the guess.
    std::string text() const;

private:
    ps_decoder_t* m_decoder;
    std::string m_finished;
    bool m_isInPhrase = false;
};
