#include "Recognizer.h"

#include <sphinxbase/err.h>

#include <algorithm>

namespace {

std::string joined(const std::string& before, const char* phrase)
{
    return before.empty() || !phrase || !*phrase ? before + (phrase ? phrase : "") : before + ' ' + phrase;
}

}

Recognizer::Recognizer(const char* acousticModel, const char* languageModel, const char* dictionary)
{
    err_set_logfp(nullptr);
    cmd_ln_t* const settings = cmd_ln_init(
        nullptr, ps_args(), true, "-hmm", acousticModel, "-lm", languageModel, "-dict", dictionary, nullptr);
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
    ps_end_utt(m_decoder); // which looks at the whole phrase once more
    m_finished = joined(m_finished, ps_get_hyp(m_decoder, nullptr));
    ps_start_utt(m_decoder);
}

std::string Recognizer::text() const
{
    constexpr auto fewestSpaces = 4;
    const std::string all = joined(m_finished, ps_get_hyp(m_decoder, nullptr));
    return m_finished.empty() && std::ranges::count(all, ' ') < fewestSpaces ? std::string() : all;
}
