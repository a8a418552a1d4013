#pragma once

#include <QProcessEnvironment>

// All that the helper programs get, and what they add to for an extension. Dravlin's own variables may hold secrets.
QProcessEnvironment extensionEnvironment();
