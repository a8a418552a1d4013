#include "Calculator/NumberLikeSum.h"

#include "Calculator/CalculationResult.h"
#include "Calculator/PlainSigns.h"

#include <algorithm>

using namespace Qt::StringLiterals;

std::optional<NumberLikeSum> NumberLikeSum::of(const CalculationResult& answer)
{
    using enum Likelihood;
    static const QRegularExpression datesAndTelephones[] = {
        QRegularExpression(uR"((^|\d[-/])0\d)"_s), // 05/11, 555-0123, 040 555-123
        QRegularExpression(uR"(^(19|20)\d\d([-/])(0?\d|1[0-2])\2\d\d?$)"_s), // 2026-12-24
        QRegularExpression(uR"(^\+\d([-/ ]?\d){7,}$)"_s), // +49 40 5551234
    };
    static const QRegularExpression numbers[] = {
        QRegularExpression(uR"(^(20(?!00)[0-3]\d[-/]\d+|\d+[-/]20(?!00)[0-3]\d)$)"_s), // 2026-118, 118/2026
        // 26-118, 555-1234, 7/44018, 4711/26, and not 50-120, 1/1024 or 15/1250
        QRegularExpression(uR"(^(?!\d*0-\d*0$)(\d\d?-\d{3,}|\d{3,}-\d{4,})$)"_s),
        QRegularExpression(uR"(^(?!1/)(\d{1,3}/\d{3,}[1-9]|\d{3,}/2\d)$)"_s),
        QRegularExpression(uR"(^[eE]-\d+$)"_s), // E-1043
    };
    static const QRegularExpression chain(uR"(^\d+([-/])\d+(\1\d+)+$)"_s); // 24/12/2026, 555-123-4567
    static const QRegularExpression fiveDigits(uR"(^(?=(\D*\d){5})\d+([-/]\d+)+$)"_s); // 12500-30

    const QString sum = withPlainSigns(answer.title);
    const auto isLike = [&](const QRegularExpression& form) { return sum.contains(form); };
    const double value = QString(answer.value).replace(u',', u'.').toDouble();
    const bool isUsualAnswer = value >= 1 || value == 0;
    const auto with = [&](const QString& signsBetweenDigits) {
        static const QRegularExpression sign(uR"((\\ )*\\[-/](\\ )*|\\ )"_s);
        return QRegularExpression::escape(sum).replace(sign, signsBetweenDigits);
    };
    if (std::ranges::any_of(datesAndTelephones, isLike) || (isLike(chain) && !isUsualAnswer))
        return NumberLikeSum(sum, everywhere, with(u"[-/_. ]"_s)); // perhaps not all of it is typed yet
    const QString whole = with(u"[-/_]"_s) + uR"((?![-/]?\d))"_s;
    if (std::ranges::any_of(numbers, isLike))
        return NumberLikeSum(sum, isUsualAnswer ? inTexts : everywhere, whole);
    return isLike(fiveDigits) ? std::optional(NumberLikeSum(sum, inNames, whole)) : std::nullopt;
}

NumberLikeSum::NumberLikeSum(const QString& sum, Likelihood likelihood, const QString& pattern)
    : m_sum(sum), m_likelihood(likelihood),
      m_number((sum.front().isLetter() ? uR"(\b)"_s : uR"((?<!\d))"_s) + pattern, // not in the middle of another
          QRegularExpression::CaseInsensitiveOption)
{
}

bool NumberLikeSum::isNumberIn(const QString& text) const
{
    return m_likelihood >= (text.trimmed() == m_sum ? Likelihood::everywhere : Likelihood::inTexts) && isIn(text);
}
