#include "Base/Numbers.h"

#include <array>
#include <cmath>

#include <locale.h>
#include <stdlib.h>

QByteArray Numbers::text(double number)
{
    const double size = std::abs(number);
    const bool isHandy = size == 0 || (size >= 1e-4 && size < 1e16);
    std::array<char, 32> buffer;
    const auto [end, error] = std::to_chars(
        buffer.begin(), buffer.end(), number, isHandy ? std::chars_format::fixed : std::chars_format::scientific);
    Q_ASSERT(error == std::errc());
    return QByteArray(buffer.data(), end - buffer.data());
}

QByteArray Numbers::rounded(double number, int significantDigits)
{
    std::array<char, 64> buffer;
    const auto [end, error] =
        std::to_chars(buffer.begin(), buffer.end(), number, std::chars_format::general, significantDigits);
    Q_ASSERT(error == std::errc());
    return QByteArray(buffer.data(), end - buffer.data());
}

std::optional<double> Numbers::parseTyped(const QByteArray& text)
{
    static const locale_t posix = newlocale(LC_ALL_MASK, "POSIX", nullptr);
    char* end = nullptr;
    const double number = strtod_l(text.constData(), &end, posix);
    const bool isNumber = !text.isEmpty() && text.trimmed().size() == text.size() && end == text.constEnd();
    return isNumber ? std::optional(number) : std::nullopt;
}
