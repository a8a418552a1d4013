#include "Calculator/UnansweredSum.h"

#include "Calculator/LocalCalculator.h"
#include "Calculator/PlainSigns.h"

#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

QString inTypedSigns(const QString& text)
{
    static const QRegularExpression times(uR"(×|(?<=[\d\p{Sc}])[xX](?=\d))"_s);
    return withPlainSigns(text.simplified()).remove(u' ').replace(times, u"*"_s).replace(u'–', u'-');
}

// Whether that is one of the amounts in the sum. Each may have what it has beside its digits.
bool isPriceIn(const QString& sum, const QString& copied)
{
    constexpr qsizetype longestPrice = 100; // to look through letters takes time
    if (copied.size() > longestPrice)
        return false;
    static const QRegularExpression operators(u"[-+*/:()]"_s), number(u"[\\d.,%]"_s);
    const QString price = inTypedSigns(copied);
    const QString currency = QString(price).remove(number);
    const auto isAmount = [&](const QString& part) {
        const QString besideNumber = QString(part).remove(number);
        return besideNumber.size() < part.size()
            && std::ranges::all_of(besideNumber, [&](QChar sign) { return currency.contains(sign); });
    };
    const QStringList parts = sum.split(operators, Qt::SkipEmptyParts);
    return !currency.isEmpty() && parts.size() > 1 && parts.contains(price) && std::ranges::all_of(parts, isAmount);
}

}

std::optional<UnansweredSum> UnansweredSum::of(
    const QString& typed, const std::function<QString()>& lastCopy, DecimalSign decimalSign)
{
    static const QRegularExpression operators(u"[-+*/:^%]"_s);
    const QString sum = inTypedSigns(typed);
    if (!sum.contains(operators) || LocalCalculator::hasAnswer(typed, {}, decimalSign))
        return std::nullopt;
    if (LocalCalculator::isSumWithoutAnswer(typed, decimalSign))
        return UnansweredSum(sum, false);
    if (isPriceIn(sum, lastCopy()))
        return UnansweredSum(sum, true);

    // "50 zł*2", "50 zł + 19%", "50 €/3" and "$50 x 3". With a longer word, it is a search: "4* hotel, 2 nights".
    static const QRegularExpression longWord(uR"(\p{L}{5})"_s);
    static const QRegularExpression step(uR"(\d+\D{0,8}([*×]\D{0,5}\d+|\+ ?[\d.,]+ ?%))"
                                         uR"(|(\d+ ?\p{Sc}|\p{Sc} ?[\d.,]+) ?[/x] ?\d+)"_s);
    const QString signs = withPlainSigns(typed.simplified());
    const auto found = signs.contains(longWord) ? QRegularExpressionMatch() : step.match(signs);
    return found.hasMatch() ? std::optional(UnansweredSum(inTypedSigns(found.captured()), true)) : std::nullopt;
}

bool UnansweredSum::isIn(const QString& text) const { return inTypedSigns(text).contains(m_sum, Qt::CaseInsensitive); }
