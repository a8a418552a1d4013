#pragma once

#include <QString>

// What an expression such as "(12 + 3) * 4", "50%" or "2 * pi ^ 2" comes to. A sign belongs to the number behind it, so
// "-2^2" is 4. A percentage behind a plus or minus is one of what stands before it. Throws CalculatorError.
double arithmeticValue(const QString& expression);
