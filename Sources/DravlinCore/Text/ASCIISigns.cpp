#include "Text/ASCIISigns.h"

QString withASCIISigns(QString text)
{
    constexpr char16_t firstSign = u'！', lastSign = u'～'; // in the order of ASCII
    constexpr QChar blank(u'\u3000');
    constexpr char16_t firstOtherDigit = u'٠'; // the Arabic zero
    for (qsizetype index = 0; index < text.size(); ++index) {
        const QChar character = text.at(index);
        if (character >= firstSign && character <= lastSign)
            text[index] = QChar(character.unicode() - firstSign + u'!');
        else if (character == blank)
            text[index] = u' ';
        else if (character >= firstOtherDigit && character.isDigit())
            text[index] = QChar(u'0' + character.digitValue());
        else if (character == u'٪')
            text[index] = u'%';
        else if (character == u'٫')
            text[index] = u'.';
    }
    return text;
}
