#pragma once

#include <QString>

// The steps of the latest start of dictation, one a line, for whoever looks into a start that stalls. Never a word of
// what was said. Dictation doesn't depend on it: whatever fails here fails in silence.
namespace DictationStartupDiagnostics {

QString logFile();
// Empties the log and notes "start-pressed".
void reset();
// Names of steps are lower-case words joined by hyphens; no other text gets into the log.
void mark(const QString& step);

}
