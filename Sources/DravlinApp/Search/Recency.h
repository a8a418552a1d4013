#pragma once

// What a search result earns for having been changed or used lately.
struct Recency {
    int day;
    int week;
    int month; // of 30 days

    // What lies in the future counts as recent.
    constexpr int bonus(double ageInSeconds) const
    {
        constexpr double secondsInDay = 86'400;
        return ageInSeconds >= 30 * secondsInDay ? 0
            : ageInSeconds >= 7 * secondsInDay   ? month
            : ageInSeconds >= secondsInDay       ? week
                                                 : day;
    }
};
