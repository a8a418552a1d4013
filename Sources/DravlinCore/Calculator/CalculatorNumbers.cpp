#include "Calculator/CalculatorNumbers.h"

#include "Base/Numbers.h"

#include <unicode/uchar.h>
#include <unicode/utf16.h>

#include <cmath>

using namespace Qt::StringLiterals;

QString formatNumber(double number, DecimalSign decimalSign)
{
    if (std::isnan(number))
        return u"nan"_s; // whatever its sign
    const double whole = std::round(number);
    if (std::abs(whole) < 0x1p63 && std::abs(number - whole) < 1e-10)
        return QString::number(qint64(whole));
    QString rounded = QString::fromLatin1(Numbers::rounded(number, 10));
    return decimalSign == DecimalSign::comma ? rounded.replace(u'.', u',') : rounded;
}

bool startsWithNumeral(QStringView text)
{
    if (text.isEmpty())
        return false;
    UChar32 first;
    U16_GET(text.utf16(), 0, 0, text.size(), first);
    return u_getIntPropertyValue(first, UCHAR_NUMERIC_TYPE) != U_NT_NONE;
}
