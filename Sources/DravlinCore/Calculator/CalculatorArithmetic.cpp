#include "Calculator/CalculatorArithmetic.h"

#include "Base/Numbers.h"
#include "Calculator/CalculationResult.h"
#include "Calculator/CalculatorNumbers.h"
#include "Text/Characters.h"

#include <cmath>
#include <numbers>

using namespace Qt::StringLiterals;

namespace {

// Each rule of the grammar is a function that reads as much as it can and gives its value.
class ArithmeticParser {
public:
    explicit ArithmeticParser(const QString& expression) : m_characters(Characters::split(expression)) { }

    double result()
    {
        const double value = expression().value;
        if (m_position < m_characters.size() || !std::isfinite(value))
            throw Error(CalculatorError::invalidExpression);
        return value;
    }

private:
    struct Amount {
        double value;
        bool isPercentage = false; // and nothing else
    };

    // As on a desk calculator, "250 + 19%" adds 19% of what stands before it. Percentages alone add up: "5% + 3%".
    Amount expression()
    {
        Amount sum = term();
        while (true) {
            const bool isAdded = take(u'+');
            if (!isAdded && !take(u'-'))
                return sum;
            const Amount next = term();
            const double change = next.isPercentage && !sum.isPercentage ? sum.value * next.value : next.value;
            sum = {isAdded ? sum.value + change : sum.value - change, sum.isPercentage && next.isPercentage};
        }
    }

    Amount term()
    {
        Amount product = power();
        while (true) {
            if (take(u'*'))
                product = {product.value * power().value};
            else if (take(u'/'))
                product = {product.value / divisor()};
            else
                return product;
        }
    }

    double divisor()
    {
        const double value = power().value;
        if (value == 0)
            throw Error(CalculatorError::divisionByZero);
        return value;
    }

    Amount power()
    {
        const Amount base = unary();
        return take(u'^') ? Amount{std::pow(base.value, power().value)} : base;
    }

    Amount unary()
    {
        if (take(u'+'))
            return unary();
        if (take(u'-')) {
            const Amount opposite = unary();
            return {-opposite.value, opposite.isPercentage};
        }
        Amount amount = primary();
        while (take(u'%'))
            amount = {amount.value / 100, true};
        return amount;
    }

    Amount primary()
    {
        if (take(u'(')) {
            const Amount amount = expression();
            require(u')');
            return amount;
        }
        if (take(u'e'))
            return {std::numbers::e};
        if (take(u'p')) {
            require(u'i');
            return {std::numbers::pi};
        }
        return {number()};
    }

    double number()
    {
        QString digits;
        while (m_position < m_characters.size()) {
            const QString& next = m_characters[m_position];
            const bool isExponentSign = digits.endsWith(u'e') && (next == u'+' || next == u'-');
            if (!startsWithNumeral(next) && next != u'.' && next != u'e' && !isExponentSign)
                break;
            digits += next;
            ++m_position;
        }
        const auto value = Numbers::parseTyped(digits.toUtf8());
        if (!value)
            throw Error(CalculatorError::invalidExpression);
        return *value;
    }

    bool take(QChar character)
    {
        const bool isNext = m_position < m_characters.size() && m_characters[m_position] == character;
        m_position += isNext;
        return isNext;
    }

    void require(QChar character)
    {
        if (!take(character))
            throw Error(CalculatorError::invalidExpression);
    }

    const QStringList m_characters;
    qsizetype m_position = 0;
};

}

double arithmeticValue(const QString& expression)
{
    return ArithmeticParser(expression.toLower().remove(u' ')).result();
}
