#include "Recognizer.h"

#include <algorithm>

namespace {

std::string joined(const std::string& text, const std::string& phrase)
{
    return text.empty() || phrase.empty() ? text + phrase : text + ' ' + phrase;
}

}

void Recognizer::hear(const std::vector<std::int16_t>& sound)
{
    const bool isSpeaking = m_engine.hear(sound);
    if (m_isInPhrase && !isSpeaking)
        finishPhrase();
    m_isInPhrase = isSpeaking;
}

void Recognizer::finishPhrase() { m_finished = joined(m_finished, m_engine.finishPhrase()); }

std::string Recognizer::text() const
{
    constexpr auto fewestSpaces = 4;
    const std::string all = joined(m_finished, m_engine.phrase());
    return m_finished.empty() && std::ranges::count(all, ' ') < fewestSpaces ? std::string() : all;
}
