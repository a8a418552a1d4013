#pragma once

#include <QLoggingCategory>

// What goes wrong while Dravlin starts, runs in the background and ends.
Q_DECLARE_LOGGING_CATEGORY(lifecycle)
