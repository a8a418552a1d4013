#include "Recognizer.h"

#include <sphinxbase/err.h>

#include <algorithm>

namespace {

std::string joined(std::string text, const char* phrase)
{
    if (!phrase || !*phrase)
        return text;
    if (!text.empty())
        text += ' ';
    return text += phrase;
}

}

Recognizer::Recognizer(const char* acousticModel, const char* languageModel, const char* dictionary)
{
    err_set_logfp(nullptr);
    // A second search through each phrase finds no better words, and Stop would wait for it.
    cmd_ln_t* const settings = cmd_ln_init(nullptr, ps_args(), true, "-hmm", acousticModel, "-lm", languageModel,
        "-dict", dictionary, "-fwdflat", "no", nullptr);
    m_decoder = settings ? ps_init(settings) : nullptr;
    if (m_decoder)
        ps_start_utt(m_decoder);
}

void Recognizer::hear(const std::vector<std::int16_t>& sound)
{
    ps_process_raw(m_decoder, sound.data(), sound.size(), false, false);
    const bool isSpeaking = ps_get_in_speech(m_decoder);
    if (m_isInPhrase && !isSpeaking)
        finishPhrase();
    m_isInPhrase = isSpeaking;
}

void Recognizer::finishPhrase()
{
    ps_end_utt(m_decoder); // which weighs the whole phrase once more
    m_finished = joined(m_finished, ps_get_hyp(m_decoder, nullptr));
    ps_start_utt(m_decoder);
}

std::string Recognizer::text() const
{
    constexpr auto fewestSpaces = 4;
    const std::string all = joined(m_finished, ps_get_hyp(m_decoder, nullptr));
    return m_finished.empty() && std::ranges::count(all, ' ') < fewestSpaces ? std::string() : all;
}
