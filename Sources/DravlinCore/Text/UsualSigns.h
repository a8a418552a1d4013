#pragma once

#include <QString>

// The text with each letter and sign as most people type it: "ё" as "е", since both are read alike, and "’" as "'",
// which has a key. For comparing alone. Each stays in its place, and ASCII as it is. Accents that tell words apart
// stay, too.
QString withUsualSigns(QString text);
