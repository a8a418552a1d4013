#include "Media/SpellingMarks.h"

#include <QImage>

#include <algorithm>

namespace {

bool isRed(QRgb pixel) { return qRed(pixel) - std::max(qGreen(pixel), qBlue(pixel)) > 50; }

// A row of them, with small gaps.
struct RedDots {
    int end;
    int count = 0;
    int pixels = 0;
};

RedDots redDotsFrom(int left, const QRgb* pixels, int width)
{
    constexpr int largestGap = 4;
    RedDots dots{left};
    for (int x = left; x < std::min(dots.end + largestGap + 1, width); ++x) {
        if (!isRed(pixels[x]))
            continue;
        dots.count += x == left || x > dots.end;
        ++dots.pixels;
        dots.end = x + 1;
    }
    return dots;
}

// With what stands below.
void coverRed(QImage& picture, const QRect& area)
{
    const int below = std::min(area.bottom() + 1, picture.height() - 1);
    for (int y = area.top(); y <= area.bottom(); ++y) {
        for (int x = area.left(); x <= area.right(); ++x) {
            if (isRed(picture.pixel(x, y)))
                picture.setPixel(x, y, picture.pixel(x, below));
        }
    }
}

}

void removeSpellingMarks(QImage& picture)
{
    constexpr int leastWidth = 12;
    constexpr int mostHeight = 4; // letters are higher
    if (picture.depth() != 32)
        return;
    const auto pixelsOf = [&](int y) { return reinterpret_cast<const QRgb*>(picture.constScanLine(y)); };
    for (int top = 0; top < picture.height(); ++top) {
        for (int left = 0; left < picture.width(); ++left) {
            if (!isRed(pixelsOf(top)[left]))
                continue;
            const RedDots dots = redDotsFrom(left, pixelsOf(top), picture.width());
            const auto isPartOfThem = [&, left](int y) {
                return picture.valid(left, y) && std::any_of(pixelsOf(y) + left, pixelsOf(y) + dots.end, isRed);
            };
            int below = top + 1;
            while (below - top <= mostHeight && isPartOfThem(below))
                ++below;
            const int height = below - top;
            const bool areRound = 2 * dots.pixels <= 3 * dots.count * height; // unlike a "--" in red
            if (dots.end - left >= leastWidth && height <= mostHeight && areRound && !isPartOfThem(top - 1))
                coverRed(picture, QRect(left, top, dots.end - left, height));
            left = dots.end;
        }
    }
}
