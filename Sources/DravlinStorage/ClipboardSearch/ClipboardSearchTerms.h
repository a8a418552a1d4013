#pragma once

#include <QStringList>

#include <optional>

// As the words of texts are compared: without letter case, optional marks, character width and the letters that many
// have no key for. No other character is replaced by a similar one.
QString foldedForSearch(const QString& text);

// Letters of scripts without blanks between words, as a set for ICU and for GLOB.
inline constexpr char16_t lettersWithoutBlanks[] = u"["
                                                   "\u0E01-\u0E3A\u0E40-\u0E4E" // Thai
                                                   "\u0E81-\u0EDF" // Lao
                                                   "\u1000-\u109F" // Burmese
                                                   "\u1780-\u17DA" // Khmer
                                                   "\u3005-\u3007\u3041-\u30FF" // Japanese
                                                   "\u3400-\u9FFF\U00020000-\U000323AF" // Chinese
                                                   "]";

// What an item of the history is found by, and what a typed text looks for: the distinct words of the texts, without
// letter case, accents and character width, and each emoji or symbol beyond ASCII by itself. Where there are no blanks,
// a word is half a sentence, up to the next name or number in other letters. Sorted.
QStringList normalizedSearchTerms(const QList<std::optional<QString>>& texts);
bool isHalfSentence(const QString& term);
