#pragma once

#include "Base/Error.h"

#include <QList>

#include <chrono>
#include <functional>

// Counts on while the machine sleeps, and never follows the time of day.
struct ContinuousClock {
    static std::chrono::nanoseconds now();
};

double millisecondsOf(const std::function<void()>& work);
// One sample in milliseconds for each call, after some calls that aren't timed.
QList<double> samplesOf(int count, const std::function<void()>& work, int warmUpCount = 0);

// Which of n sorted samples is the 95th percentile. Each budget was set with one of these.
enum class P95Rule {
    scaledLastIndex, // ⌊(n − 1) · 0.95⌋
    truncatedRank, // ⌊n · 0.95⌋
    nearestRank // ⌈n · 0.95⌉ − 1
};
double percentile95(QList<double> samples, P95Rule rule); // 0 without samples

// Gives the milliseconds back, or throws the error with them. Exactly the budget is within it.
template <typename Enumeration>
double withinBudget(double milliseconds, double budget, Enumeration otherwise)
{
    if (milliseconds > budget)
        throw Error(otherwise, {milliseconds});
    return milliseconds;
}

// "0.413" in every locale
inline QString threeDecimals(double milliseconds) { return QString::number(milliseconds, 'f', 3); }

// Runs the main thread's event loop until the condition holds; false when the patience ends first.
[[nodiscard]] bool waitUntil(const std::function<bool()>& condition, std::chrono::milliseconds patience,
    std::chrono::milliseconds pollInterval = std::chrono::milliseconds(5));
