#pragma once

#include "Calculator/DecimalSign.h"

#include <QString>

// As the calculator shows a number: whole where it is whole but for rounding, else with at most ten significant digits.
QString formatNumber(double number, DecimalSign decimalSign);

// Any character that Unicode gives a numeric value counts, such as "½" and "五".
bool startsWithNumeral(QStringView text);
