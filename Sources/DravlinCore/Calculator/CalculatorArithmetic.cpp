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
        const double value = expression();
        if (m_position < m_characters.size() || !std::isfinite(value))
            throw Error(CalculatorError::invalidExpression);
        return value;
    }

private:
    double expression()
    {
        double value = term();
        while (true) {
            if (take(u'+'))
                value += term();
            else if (take(u'-'))
                value -= term();
            else
                return value;
        }
    }

    double term()
    {
        double value = power();
        while (true) {
            if (take(u'*'))
                value *= power();
            else if (take(u'/'))
                value /= divisor();
            else
                return value;
        }
    }

    double divisor()
    {
        const double value = power();
        if (value == 0)
            throw Error(CalculatorError::divisionByZero);
        return value;
    }

    double power()
    {
        const double base = unary();
        return take(u'^') ? std::pow(base, power()) : base;
    }

    double unary()
    {
        if (take(u'+'))
            return unary();
        if (take(u'-'))
            return -unary();
        double value = primary();
        while (take(u'%'))
            value /= 100;
        return value;
    }

    double primary()
    {
        if (take(u'(')) {
            const double value = expression();
            require(u')');
            return value;
        }
        if (take(u'e'))
            return std::numbers::e;
        if (take(u'p')) {
            require(u'i');
            return std::numbers::pi;
        }
        return number();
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
