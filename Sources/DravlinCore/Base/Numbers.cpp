#include "Base/Numbers.h"

#include <array>
#include <cmath>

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
