#pragma once

#include "Base/Date.h"
#include "Calculator/CalculationResult.h"

// "time in Europe/Paris", "date in PST", "now + 2 hours", "now - 1.5 day".
bool isDateTimeQuestion(const QString& question);

// Answers these, and nothing to other questions. Throws invalidTimeZone or invalidExpression.
std::optional<CalculationResult> dateTimeResult(const QString& question, Date now);
