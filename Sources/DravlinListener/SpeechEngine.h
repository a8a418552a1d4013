#pragma once

#include <pocketsphinx.h>

#include <cstdint>
#include <string>
#include <vector>

// PocketSphinx, which makes words of sound. Version 5 has another interface than those before it, and its source holds
// both.
class SpeechEngine {
public:
    // Reads the model, which takes a while. A damaged one can end the process.
    SpeechEngine(const char* acousticModel, const char* languageModel, const char* dictionary);

    bool isReady() const { return m_decoder; }
    // Tells whether somebody is still speaking at the end of this sound.
    bool hear(const std::vector<std::int16_t>& sound);
    // The best guess at the phrase that is being spoken.
    std::string phrase() const;
    // Gives that phrase as it stands in the end, and begins the next.
    std::string finishPhrase();

private:
    void hearRest(); // what was kept back until it is sure that it is speech

    ps_decoder_t* m_decoder = nullptr;
    struct ps_endpointer_s* m_pauses = nullptr; // in version 5, what finds them is a part of its own
};
