#include "Text/Characters.h"

#include "Text/PlainLatin.h"

#include <unicode/ubrk.h>

#include <algorithm>
#include <limits>
#include <memory>

namespace {

// Between two of these there is always a break, and most texts have little else: Latin letters and the usual quotation
// marks, dashes and bullets.
bool standsAlone(QChar unit)
{
    return (unit < QChar(0x0300) && unit != u'\r') || (unit >= QChar(0x2010) && unit <= QChar(0x2027));
}

// Finding the other breaks needs an iterator that takes long to open, so each thread keeps one.
class CharacterBreaks {
public:
    explicit CharacterBreaks(QStringView text) : m_text(text), m_iterator(threadIterator())
    {
        Q_ASSERT(text.size() <= std::numeric_limits<int32_t>::max());
        UErrorCode status = U_ZERO_ERROR;
        ubrk_setText(m_iterator, text.utf16(), int32_t(text.size()), &status);
    }

    // The offset behind the next character, or nothing at the end.
    std::optional<qsizetype> next()
    {
        if (m_offset == m_text.size())
            return std::nullopt;
        const bool isAlone =
            m_offset + 1 < m_text.size() && standsAlone(m_text[m_offset]) && standsAlone(m_text[m_offset + 1]);
        m_offset = isAlone ? m_offset + 1 : ubrk_following(m_iterator, int32_t(m_offset));
        return m_offset;
    }

    bool isBoundary(qsizetype offset) { return ubrk_isBoundary(m_iterator, int32_t(offset)); }

private:
    static UBreakIterator* threadIterator()
    {
        struct Close {
            void operator()(UBreakIterator* iterator) const { ubrk_close(iterator); }
        };
        static thread_local const std::unique_ptr<UBreakIterator, Close> iterator = [] {
            UErrorCode status = U_ZERO_ERROR;
            UBreakIterator* opened = ubrk_open(UBRK_CHARACTER, "en", nullptr, 0, &status);
            if (U_FAILURE(status))
                qFatal("ICU has no character breaks: %s", u_errorName(status));
            return std::unique_ptr<UBreakIterator, Close>(opened);
        }();
        return iterator.get();
    }

    const QStringView m_text;
    qsizetype m_offset = 0;
    UBreakIterator* m_iterator;
};

// Like text.indexOf(part, from), but some four times as fast in long texts: the loop over a stretch has no branches, so
// the compiler lets it compare many places at once.
qsizetype indexOfUnits(QStringView text, QStringView part, qsizetype from)
{
    constexpr qsizetype stretch = 64;
    const qsizetype last = part.size() - 1;
    for (; last >= 0 && from + stretch + last <= text.size(); from += stretch) {
        const char16_t* const units = text.utf16() + from;
        const char16_t firstUnit = part.front().unicode();
        const char16_t lastUnit = part.back().unicode();
        char16_t mayStart = 0;
        for (qsizetype index = 0; index < stretch; ++index)
            mayStart |= (units[index] == firstUnit) & (units[index + last] == lastUnit);
        const qsizetype found = mayStart ? text.sliced(from, stretch + last).indexOf(part) : -1;
        if (found >= 0)
            return from + found;
    }
    return text.indexOf(part, from);
}

// From Hebrew to Burmese, and in Khmer, the marks have keys of their own: whoever types "सेटिंग्स" passes "सेट".
bool isTypedMarkByMark(QChar unit)
{
    return (unit >= QChar(0x0590) && unit < QChar(0x10A0)) || (unit >= QChar(0x1780) && unit < QChar(0x1800));
}

bool isOneUnitEach(QStringView text) { return isPlainLatin(text) && !text.contains(u'\r'); }

}

qsizetype Characters::count(QStringView text) { return position(text, text.size()); }

QString Characters::first(const QString& text, qsizetype count) { return text.first(offset(text, count)); }

QString Characters::withoutFirst(const QString& text, qsizetype count) { return text.sliced(offset(text, count)); }

QStringList Characters::split(const QString& text)
{
    QStringList characters;
    const QList<qsizetype> ends = boundaries(text);
    for (qsizetype index = 1; index < ends.size(); ++index)
        characters.append(text.sliced(ends[index - 1], ends[index] - ends[index - 1]));
    return characters;
}

qsizetype Characters::offset(QStringView text, qsizetype position)
{
    if (position <= 0)
        return 0;
    if (position >= text.size())
        return text.size();
    if (isOneUnitEach(text))
        return position;

    CharacterBreaks breaks(text);
    std::optional<qsizetype> end = 0;
    for (qsizetype passed = 0; end && passed < position; ++passed)
        end = breaks.next();
    return end.value_or(text.size());
}

qsizetype Characters::position(QStringView text, qsizetype offset)
{
    if (isOneUnitEach(text))
        return std::clamp<qsizetype>(offset, 0, text.size());

    CharacterBreaks breaks(text);
    qsizetype position = 0;
    for (auto end = breaks.next(); end && *end <= offset; end = breaks.next())
        ++position;
    return position;
}

QList<qsizetype> Characters::boundaries(QStringView text)
{
    QList<qsizetype> boundaries = {0};
    CharacterBreaks breaks(text);
    while (const auto end = breaks.next())
        boundaries.append(*end);
    return boundaries;
}

bool Characters::isBoundary(QStringView text, qsizetype offset)
{
    if (offset <= 0 || offset >= text.size())
        return offset == 0 || offset == text.size();
    const QChar before = text[offset - 1];
    const QChar after = text[offset];
    if (isPlainLatin(text.sliced(offset - 1, 2)))
        return before != u'\r' || after != u'\n';
    return CharacterBreaks(text).isBoundary(offset);
}

qsizetype Characters::indexOf(QStringView text, QStringView part, qsizetype from)
{
    // A single look is quick for most texts, but may have to go back over a long row of flags. So there is only one.
    QList<qsizetype> all;
    const auto isCharacterStart = [&](qsizetype offset) {
        return all.isEmpty() ? isBoundary(text, offset) : std::binary_search(all.begin(), all.end(), offset);
    };
    const bool mayEndAnywhere = !part.isEmpty() && isTypedMarkByMark(part.back());
    for (qsizetype start = from; (start = indexOfUnits(text, part, start)) >= 0; ++start) {
        if (isCharacterStart(start) && (mayEndAnywhere || isCharacterStart(start + part.size())))
            return start;
        if (all.isEmpty())
            all = boundaries(text);
    }
    return -1;
}
