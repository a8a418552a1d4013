#pragma once

#include "Person.h"

#include <span>

// Something that a person does with Dravlin, and what they expect of it: they note that in `expected`, and the rules
// then compare. It may begin with any window in front.
struct Step {
    const char* name;
    int frequency; // beside the others
    void (*take)(Person& person);
};

// Each family has a file in Steps/.
std::span<const Step> assistantSteps();
std::span<const Step> copySteps();
std::span<const Step> extensionSteps();
std::span<const Step> rowSteps();
std::span<const Step> layoutSteps();
std::span<const Step> recordSteps();
std::span<const Step> searchSteps();
std::span<const Step> windowSteps();

// What a day is about. Some faults show only where somebody does one thing again and again, and others only between two
// things, so some days have everything.
struct Subject {
    const char* name;
    std::vector<std::span<const Step>> families;

    const Step& draw(Dice& dice) const;
};

const Subject& subjectOf(quint64 seed); // the next day has the next one
