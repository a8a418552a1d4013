#include "Text/NaturalOrder.h"

#include <QLocale>

#include <unicode/ucol.h>
#include <unicode/uset.h>

#include <algorithm>
#include <array>
#include <memory>
#include <numeric>

namespace {

constexpr char16_t endOfASCII = 0x80;

bool isDigit(QChar unit) { return unit >= u'0' && unit <= u'9'; }

// ICU's collator, and a table of how it orders the ASCII characters. Nearly all comparisons end within a few of those,
// and the table answers them several times faster.
class Collation {
public:
    Collation()
    {
        // In the C locale ICU would neither ignore case nor read numbers; Qt names that locale "en".
        const QByteArray language = QLocale::system().collation().bcp47Name().toUtf8();
        UErrorCode status = U_ZERO_ERROR;
        m_collator.reset(ucol_open(language.constData(), &status));
        ucol_setAttribute(m_collator.get(), UCOL_NUMERIC_COLLATION, UCOL_ON, &status);
        ucol_setAttribute(m_collator.get(), UCOL_STRENGTH, UCOL_SECONDARY, &status);
        if (U_FAILURE(status))
            qFatal("ICU has no collation for %s: %s", language.constData(), u_errorName(status));
        if (!hasLetterPairs())
            rankASCII();
    }

    // The first difference in rank decides, whatever follows. Where a rank is missing, ICU looks at the whole texts.
    std::weak_ordering compare(QStringView left, QStringView right) const
    {
        qsizetype l = 0, r = 0;
        while (l < left.size() && r < right.size()) {
            const quint8 leftRank = rank(left, l);
            const quint8 rightRank = rank(right, r);
            if (!leftRank || !rightRank)
                return compareFully(left, right);
            if (isDigit(left[l]) && isDigit(right[r])) {
                const QStringView leftNumber = number(left, l);
                const QStringView rightNumber = number(right, r);
                if (std::max(leftNumber.size(), rightNumber.size()) > longestNumber)
                    return compareFully(left, right);
                if (leftNumber.size() != rightNumber.size())
                    return leftNumber.size() <=> rightNumber.size();
                if (const int difference = leftNumber.compare(rightNumber))
                    return difference <=> 0;
            } else {
                if (leftRank != rightRank)
                    return leftRank <=> rightRank;
                ++l;
                ++r;
            }
        }
        if ((l < left.size() && !rank(left, l)) || (r < right.size() && !rank(right, r)))
            return compareFully(left, right);
        return (left.size() - l) <=> (right.size() - r);
    }

private:
    std::weak_ordering compareFully(QStringView left, QStringView right) const
    {
        return ucol_strcoll(m_collator.get(), left.utf16(), int32_t(left.size()), right.utf16(), int32_t(right.size()))
            <=> 0;
    }

    // Some languages sort letters together with what follows them, such as "ch" in Czech. Single ranks can't order
    // their texts.
    bool hasLetterPairs() const
    {
        UErrorCode status = U_ZERO_ERROR;
        const std::unique_ptr<USet, decltype(&uset_close)> special(
            ucol_getTailoredSet(m_collator.get(), &status), uset_close);
        for (int32_t item = 0; item < uset_getItemCount(special.get()); ++item) {
            std::array<char16_t, 32> letters{};
            UChar32 start, end;
            const int32_t length =
                uset_getItem(special.get(), item, &start, &end, letters.data(), int32_t(letters.size()), &status);
            if (length >= 2 && letters[0] < endOfASCII)
                return true;
        }
        return U_FAILURE(status);
    }

    void rankASCII()
    {
        std::array<char16_t, endOfASCII> sorted;
        std::iota(sorted.begin(), sorted.end(), u'\0');
        const auto order = [this](const char16_t& left, const char16_t& right) {
            return compareFully(QStringView(&left, 1), QStringView(&right, 1));
        };
        const auto isBefore = [&](const char16_t& left, const char16_t& right) { return order(left, right) < 0; };
        std::stable_sort(sorted.begin(), sorted.end(), isBefore);

        // What the collation ignores comes first, and has no rank.
        const auto ranked = std::find_if(sorted.begin(), sorted.end(),
            [this](const char16_t& unit) { return compareFully(QStringView(&unit, 1), QStringView()) > 0; });
        quint8 rank = 1;
        for (auto unit = ranked; unit != sorted.end(); ++unit) {
            if (unit != ranked && isBefore(unit[-1], *unit))
                ++rank;
            m_ranks[*unit] = rank;
        }

        // In Frisian "y" differs from "i" only as an accented letter does, so letters further on can outweigh it.
        UErrorCode status = U_ZERO_ERROR;
        ucol_setAttribute(m_collator.get(), UCOL_STRENGTH, UCOL_PRIMARY, &status);
        const bool hasVariants = std::adjacent_find(ranked, sorted.end(),
                                     [&](const char16_t& left, const char16_t& right) {
                                         return m_ranks[left] != m_ranks[right] && order(left, right) == 0;
                                     })
            != sorted.end();
        ucol_setAttribute(m_collator.get(), UCOL_STRENGTH, UCOL_SECONDARY, &status);
        if (hasVariants || U_FAILURE(status))
            m_ranks = {};
    }

    quint8 rank(QStringView text, qsizetype index) const
    {
        const char16_t unit = text[index].unicode();
        return unit < endOfASCII ? m_ranks[unit] : 0;
    }

    // The digits from here on without leading zeros; the index moves behind them.
    static QStringView number(QStringView text, qsizetype& index)
    {
        while (index < text.size() && text[index] == u'0')
            ++index;
        const qsizetype start = index;
        while (index < text.size() && isDigit(text[index]))
            ++index;
        return text.sliced(start, index - start);
    }

    // ICU compares longer runs of digits in pieces.
    static constexpr qsizetype longestNumber = 254;

    struct Close {
        void operator()(UCollator* collator) const { ucol_close(collator); }
    };
    std::unique_ptr<UCollator, Close> m_collator;
    std::array<quint8, endOfASCII> m_ranks{}; // 0: ask ICU
};

}

std::weak_ordering NaturalOrder::compare(QStringView left, QStringView right)
{
    static const Collation collation;
    return collation.compare(left, right);
}
