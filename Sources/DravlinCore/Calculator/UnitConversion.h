#pragma once

#include "Calculator/CalculationResult.h"
#include "Calculator/DecimalSign.h"

enum class UnitKind { length, mass, time, data, temperature };

struct Unit {
    QString name; // "km"
    UnitKind kind = UnitKind::length;
    double size = 0; // in metres, grams, seconds or bytes; none for temperatures
};

// The unit that "KM", "km." and "kilometers" all name.
std::optional<Unit> normalizeUnit(const QString& typed);

// Answers "10 km to mi", and nothing to what isn't a number, a unit, "to" and a unit. Throws unsupportedConversion.
std::optional<CalculationResult> conversionResult(const QString& question, DecimalSign ofAnswer);
