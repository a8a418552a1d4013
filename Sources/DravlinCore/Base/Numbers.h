#pragma once

#include <QByteArray>

#include <charconv>
#include <concepts>
#include <limits>
#include <optional>

template <typename Type>
concept TruthOrCharacter = std::same_as<Type, bool> || std::same_as<Type, char> || std::same_as<Type, char16_t>;

// An integer that a qint64 can hold.
template <typename Type>
concept WholeNumber = (std::integral<Type> && std::numeric_limits<Type>::digits < 64 && !TruthOrCharacter<Type>);

// Numbers as text, the same whatever the process's locale.
namespace Numbers {

// The shortest text that reads back as the same number: "0.8", "25", "1e+21".
QByteArray text(double number);

// As text for people, with at most so many significant digits: "0.3333333333", "1e+20".
QByteArray rounded(double number, int significantDigits);

// The whole text must be one decimal number that the type can hold, so no infinity.
template <typename Number>
std::optional<Number> parse(QByteArrayView text)
{
    Number number{};
    const auto [end, error] = std::from_chars(text.begin(), text.end(), number);
    const bool isFinite = number - number == 0; // std::isfinite knows no integers
    return error == std::errc() && end == text.end() && isFinite ? std::optional(number) : std::nullopt;
}

// What people type for a number, as POSIX reads it: "+5", "0x1F" and "inf" too, and infinity for "1e400".
std::optional<double> parseTyped(const QByteArray& text);

}
