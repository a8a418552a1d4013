#pragma once

#include "Base/Error.h"

#include <QString>

#include <optional>

// One answer of the calculator.
struct CalculationResult {
    QString title; // the question as typed
    QString value; // ready to show and to copy
    std::optional<QString> detail; // what kind of answer it is

    bool operator==(const CalculationResult&) const = default;
};

enum class CalculatorError {
    emptyExpression,
    expressionTooLong,
    invalidExpression,
    divisionByZero,
    unsupportedConversion,
    invalidTimeZone
};
