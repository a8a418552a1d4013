#include "System/NumberFormat.h"

#include <QLocale>

#include <clocale>

using namespace Qt::StringLiterals;

DecimalSign usualDecimalSign()
{
    // LibreOffice goes by the language, and others by the formats. With a point in either, 2,468 would become 2468.
    const QLocale language(QString::fromLatin1(std::setlocale(LC_CTYPE, nullptr)));
    const bool isComma = language.decimalPoint() == u","_s && *std::localeconv()->decimal_point == ',';
    // There LibreOffice has a point, unlike the rest of the country.
    static const QStringList exceptions = {u"es_EC"_s, u"ka_GE"_s, u"sq_AL"_s, u"sq_MK"_s};
    return isComma && !exceptions.contains(language.name()) ? DecimalSign::comma : DecimalSign::point;
}
