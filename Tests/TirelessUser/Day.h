#pragma once

#include "Person.h"

// The steps that a seed gives, or what is left of them.
struct Plan {
    quint64 seed = 0;
    QList<int> steps; // their numbers

    static Plan of(quint64 seed, int stepCount);
};

struct Day {
    std::optional<Complaint> complaint;
    Plan lived; // up to the complaint
    QStringList diary;
};

// A home folder as new, Dravlin just started, and then one step after the other until something is wrong. Then there is
// a picture of it.
Day live(const Plan& plan, const QString& dravlin, const QString& picture);

// The fewest steps that still fail, as far as half an hour allows. The last one is the one that does.
void shorten(Plan plan, const std::function<bool(const Plan&)>& stillFails);
