#include "Text/UsualSigns.h"

#include "Text/ASCIISigns.h"

#include <array>
#include <string_view>

namespace {

struct UsualSign {
    std::u16string_view written;
    char16_t usual;
};

constexpr UsualSign usualSigns[] = {
    {u"ς", u'σ'}, // one letter in two shapes, and its capital doesn't tell which
    {u"ıİ", u'i'}, // nor do the Turkish ones
    {u"ё", u'е'}, // most Russians leave out the dots
    {u"Ё", u'Е'},
    {u"أإآ", u'ا'}, // and Arabs what stands above or below an alef
    {u"ة", u'ه'}, // and the two dots at the end of a word
    {u"يى", u'ی'}, // one letter on Arabic, Egyptian and Persian keyboards
    {u"ك", u'ک'}, // so is this
    {u"’‘ʼ´׳", u'\''}, // as in "Capture d’écran"
    {u"“”„«»״", u'"'},
    {u"‐‑", u'-'}, // which word processors write
};

// For a quick look at each letter of a long text.
constexpr auto usualSignOf = [] {
    constexpr char16_t end = u'„' + 1;
    std::array<char16_t, end> table{};
    for (char16_t sign = 0; sign < end; ++sign)
        table[sign] = sign;
    for (const auto& [written, usual] : usualSigns) {
        for (const char16_t sign : written)
            table[sign] = usual;
    }
    return table;
}();

// Most texts are, and can be megabytes long. The loop has no branches, so the compiler lets it look at many at once.
bool isASCII(QStringView text)
{
    char16_t seen = 0;
    for (const QChar unit : text)
        seen |= unit.unicode();
    return seen < 0x80;
}

}

QString withUsualSigns(QString text)
{
    if (isASCII(text))
        return text;
    text = withASCIISigns(std::move(text));
    for (qsizetype index = 0; index < text.size(); ++index) {
        const char16_t sign = text.at(index).unicode();
        if (sign < usualSignOf.size() && usualSignOf[sign] != sign)
            text[index] = usualSignOf[sign];
    }
    return text;
}
