#pragma once

#include "Base/Enumeration.h"

// What some features need from the desktop, and the user may have withheld.
enum class AccessArea { accessibility, microphone, speechRecognition, screenRecording, calendar, contacts };

// In one or two words, such as "Allowed". Asks the user for nothing, and blocks shortly for the microphone alone.
QString accessState(AccessArea area);
bool isAvailable(const QString& accessState);
