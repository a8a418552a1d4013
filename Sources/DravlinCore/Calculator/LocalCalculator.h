#pragma once

#include "Base/Date.h"
#include "Calculator/CalculationResult.h"
#include "Calculator/DecimalSign.h"

// Small calculations typed into the launcher: "(12 + 3) * 4", "10 km to mi", "time in Europe/Paris", "now + 2 hours".
// With a decimal comma, questions may have it and answers do; a point is still understood, where it can only be one.
namespace LocalCalculator {

// Throws CalculatorError for whatever it can't answer.
CalculationResult evaluate(const QString& query, Date now, DecimalSign decimalSign = DecimalSign::point);

bool hasAnswer(const QString& query, Date now, DecimalSign decimalSign = DecimalSign::point);

// A quick look at whether evaluating is worth a try. It lets some texts pass that then fail.
bool looksLikeCalculation(const QString& query, DecimalSign decimalSign = DecimalSign::point);

// Numbers and signs that evaluating refuses, such as "10 / 0", "1,5 * 2" or "2 +".
bool isSumWithoutAnswer(const QString& query, DecimalSign decimalSign = DecimalSign::point);

}
