#pragma once

#include <QStringView>

// Search terms have no accents. But for Unicode "ł" is no "l" with an accent, though whoever has no key for it types
// one.
struct MissingKey {
    char32_t letter;
    QStringView typed;
};

inline constexpr MissingKey missingKeys[] = {
    {U'ı', u"i"},
    {U'ł', u"l"},
    {U'đ', u"d"},
    {U'ø', u"o"},
    {U'æ', u"ae"},
    {U'œ', u"oe"},
    {U'ð', u"d"},
    {U'þ', u"th"},
    {U'ħ', u"h"},
    {U'ŧ', u"t"},
    {U'ي', u"ی"}, // on Arabic and Persian keyboards
    {U'ى', u"ی"},
    {U'ك', u"ک"},
    {U'ة', u"ه"}, // whose dots many Arabs leave out
};
