#pragma once

#include "Base/Date.h"

// How long ago a moment was, in the user's language: "12 minutes ago", "yesterday".
QString relativeDate(Date date, Date now);
