#pragma once

#include "Calculator/DecimalSign.h"

// A comma only where all the programs of the user's desktop read it as a decimal sign.
DecimalSign usualDecimalSign();
