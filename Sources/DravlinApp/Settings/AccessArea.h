#pragma once

#include "Base/Enumeration.h"

// What some features need from the desktop, and the user may have withheld.
enum class AccessArea { accessibility, microphone, speechRecognition, screenRecording, calendar, contacts };

// In one or two words, such as "Allowed". Asks the user for nothing, but blocks while it asks the desktop.
QString accessState(AccessArea area);
bool isAvailable(const QString& accessState);
