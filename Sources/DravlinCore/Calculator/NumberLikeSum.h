#pragma once

#include <QRegularExpression>

#include <optional>

struct CalculationResult;

// A sum that may be the number of something: an invoice 26-118, a telephone 555-1234, an error E-1043, a date.
class NumberLikeSum {
public:
    static std::optional<NumberLikeSum> of(const CalculationResult& answer);

    bool isIn(const QString& name) const { return name.contains(m_number); }
    // Whether it stands there as a number. Who has copied a sum wants its answer.
    bool isNumberIn(const QString& text) const;

private:
    enum class Likelihood {
        inNames, // 12500-30 is a sum, unless something is called so
        inTexts, // 2026-118, but for a copy of that alone
        everywhere // nobody wants the answer of 555-1234
    };

    NumberLikeSum(const QString& sum, Likelihood likelihood, const QString& pattern);

    QString m_sum;
    Likelihood m_likelihood;
    QRegularExpression m_number;
};
