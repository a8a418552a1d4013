#pragma once

#include <QString>

#include <chrono>
#include <optional>

// Where programs describe their windows to screen readers. Many do so only while the desktop asks them to.
namespace AccessibilityBus {

// What is selected in the text that has the keyboard; empty when nothing is. No answer when the program publishes no
// such text, or not in time.
std::optional<QString> selectedText(qint64 processID, std::chrono::milliseconds patience);

}
