#include "SpeechEngine.h"

#if __has_include(<pocketsphinx/endpointer.h>)

SpeechEngine::SpeechEngine(const char* acousticModel, const char* languageModel, const char* dictionary)
{
    err_set_callback(nullptr, nullptr);
    ps_config_t* const settings = ps_config_init(nullptr);
    ps_config_set_str(settings, "hmm", acousticModel);
    ps_config_set_str(settings, "lm", languageModel);
    ps_config_set_str(settings, "dict", dictionary);
    // How an average voice sounds. The model's own file told it to earlier versions, and without it the first phrase is
    // often misheard.
    ps_config_set_str(
        settings, "cmninit", "41.00,-5.29,-0.12,5.09,2.48,-4.07,-1.37,-1.78,-5.08,-2.05,-6.45,-1.42,1.17");
    // A second search through each phrase finds no better words, and Stop would wait for it.
    ps_config_set_bool(settings, "fwdflat", false);
    m_decoder = ps_init(settings);
    if (!m_decoder)
        return;
    constexpr double usual = 0;
    constexpr double secondsOfAFrame = 0.01; // of which each sound has a whole number
    m_pauses = ps_endpointer_init(usual, usual, PS_VAD_LOOSE, usual, secondsOfAFrame);
    ps_start_utt(m_decoder);
}

bool SpeechEngine::hear(const std::vector<std::int16_t>& sound)
{
    const std::size_t frame = ps_endpointer_frame_size(m_pauses);
    for (std::size_t start = 0; start + frame <= sound.size(); start += frame) {
        if (const std::int16_t* const speech = ps_endpointer_process(m_pauses, &sound[start]))
            ps_process_raw(m_decoder, speech, frame, false, false);
    }
    return ps_endpointer_in_speech(m_pauses);
}

void SpeechEngine::hearRest()
{
    std::size_t size = 0;
    if (const std::int16_t* const speech = ps_endpointer_end_stream(m_pauses, nullptr, 0, &size))
        ps_process_raw(m_decoder, speech, size, false, false);
}

#else

#include <sphinxbase/err.h>

SpeechEngine::SpeechEngine(const char* acousticModel, const char* languageModel, const char* dictionary)
{
    err_set_logfp(nullptr);
    // A second search through each phrase finds no better words, and Stop would wait for it.
    cmd_ln_t* const settings = cmd_ln_init(nullptr, ps_args(), true, "-hmm", acousticModel, "-lm", languageModel,
        "-dict", dictionary, "-fwdflat", "no", nullptr);
    m_decoder = settings ? ps_init(settings) : nullptr;
    if (m_decoder)
        ps_start_utt(m_decoder);
}

bool SpeechEngine::hear(const std::vector<std::int16_t>& sound)
{
    ps_process_raw(m_decoder, sound.data(), sound.size(), false, false);
    return ps_get_in_speech(m_decoder);
}

void SpeechEngine::hearRest() { }

#endif

std::string SpeechEngine::phrase() const
{
    const char* const words = ps_get_hyp(m_decoder, nullptr);
    return words ? words : "";
}

std::string SpeechEngine::finishPhrase()
{
    hearRest();
    ps_end_utt(m_decoder); // which weighs the whole phrase once more
    const std::string words = phrase();
    ps_start_utt(m_decoder);
    return words;
}
