#pragma once

#include <QString>

#include <random>

// Chooses what a person does next. The same seed always chooses the same.
class Dice {
public:
    explicit Dice(quint64 seed) : m_numbers(seed) { }

    int below(int bound) { return int(m_numbers() % quint64(bound)); }
    bool oneIn(int count) { return below(count) == 0; }

    template <typename List>
    const auto& pick(const List& list)
    {
        return *(std::begin(list) + below(int(std::size(list))));
    }

    // So rare that no other text has it, and easy to say: "kelonura".
    QString word()
    {
        constexpr char consonants[] = "bdfgklmnprstvz";
        constexpr char vowels[] = "aeiou";
        QString word;
        for (int syllable = 0; syllable < 4; ++syllable) {
            word += QLatin1Char(consonants[below(sizeof(consonants) - 1)]);
            word += QLatin1Char(vowels[below(sizeof(vowels) - 1)]);
        }
        return word;
    }

    // The same, and now and then one that is written with an input method: "구나두".
    QString anyWord()
    {
        if (!oneIn(4))
            return word();
        constexpr char16_t syllables[] = u"가거고구나너노누다더도두라러로루마머모무바버보부사서소수";
        QString word;
        for (int syllable = 0; syllable < 5; ++syllable)
            word += syllables[below(std::size(syllables) - 1)];
        return word;
    }

private:
    std::mt19937_64 m_numbers;
};
