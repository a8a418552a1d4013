#include "Base/NaturalOrder.h"

#include <QLocale>

#include <unicode/ucol.h>
#include <unicode/uset.h>

#include <array>
#include <memory>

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
        const std::unique_ptr<USet, decltype(&uset_close)> contractions(uset_openEmpty(), uset_close);
        ucol_getContractionsAndExpansions(m_collator.get(), contractions.get(), nullptr, false, &status);
        for (int32_t item = 0; item < uset_getItemCount(contractions.get()); ++item) {
            std::array<char16_t, 32> letters{};
            UChar32 start, end;
            const int32_t length =
                uset_getItem(contractions.get(), item, &start, &end, letters.data(), int32_t(letters.size()), &status);
            if (length >= 2 && letters[0] < endOfASCII)
                return true;
        }
        return U_FAILURE(status);
    }

    void rankASCII()
    {
        std::array<char16_t, endOfASCII> sorted;
        for (char16_t unit = 0; unit < endOfASCII; ++unit)
            sorted[unit] = unit;
        const auto order = [this](const char16_t& left, const char16_t& right) {
            return compareFully(QStringView(&left, 1), QStringView(&right, 1));
        };
        std::stable_sort(
            sorted.begin(), sorted.end(), [&](char16_t left, char16_t right) { return order(left, right) < 0; });

        quint8 rank = 0; // stays 0 for what the collation ignores
        const char16_t* previous = nullptr;
        for (const char16_t& unit : sorted) {
            const bool counts = compareFully(QStringView(&unit, 1), QStringView()) > 0;
            if (counts && (!previous || order(*previous, unit) < 0))
                ++rank;
            m_ranks[unit] = rank;
            previous = counts ? &unit : nullptr;
        }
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
