#pragma once

#include "Launcher/LauncherServices.h"

#include <functional>
#include <stop_token>

struct LauncherSearch;
struct SourceAnswer;

// Runs in the background, beside those of the other sources. When it throws, only its own rows are missing.
using SourceQuery = std::function<SourceAnswer(std::stop_token)>;

// A source of rows. It is asked on the main thread, and gives no query where it has nothing to say to the search.
using LauncherSource = SourceQuery (*)(const LauncherSearch&, const LauncherServices&);
