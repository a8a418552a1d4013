#pragma once

#include "Dice.h"

#include <QStringList>

// Fills a new home folder with what somebody has after some years: applications, records, and so many files that a
// search takes a while. Gives the names of those files in ~/Projects that they still work with, without ".txt".
QStringList bringFormerDays(Dice dice);
