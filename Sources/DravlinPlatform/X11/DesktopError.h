#pragma once

#include "Base/Error.h"

enum class DesktopError {
    notReachable, // no X server, or it went away
    noAnswer, // a program that was asked hangs or ended
    tooLarge,
    refused
};
