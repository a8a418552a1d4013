#include "Text/NaturalOrder.h"

#include <QLocale>

#include <unicode/ucol.h>

#include <memory>

namespace {

struct Close {
    void operator()(UCollator* collator) const { ucol_close(collator); }
};

std::unique_ptr<UCollator, Close> openCollator()
{
    // In the C locale ICU would neither ignore case nor read numbers; Qt names that locale "en".
    const QByteArray language = QLocale::system().collation().bcp47Name().toUtf8();
    UErrorCode status = U_ZERO_ERROR;
    std::unique_ptr<UCollator, Close> collator(ucol_open(language.constData(), &status));
    ucol_setAttribute(collator.get(), UCOL_NUMERIC_COLLATION, UCOL_ON, &status);
    ucol_setAttribute(collator.get(), UCOL_STRENGTH, UCOL_SECONDARY, &status);
    if (U_FAILURE(status))
        qFatal("ICU has no collation for %s: %s", language.constData(), u_errorName(status));
    return collator;
}

}

std::weak_ordering NaturalOrder::compare(QStringView left, QStringView right)
{
    static const std::unique_ptr<UCollator, Close> collator = openCollator();
    return ucol_strcoll(collator.get(), left.utf16(), int32_t(left.size()), right.utf16(), int32_t(right.size())) <=> 0;
}
