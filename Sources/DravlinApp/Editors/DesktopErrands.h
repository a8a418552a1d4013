#pragma once

#include "Applications/Launch.h"

#include <functional>

class StatusLine;

// What tool windows ask of the desktop. It is done in the background, and the status line tells the end.
namespace DesktopErrands {

enum class Text { ordinary, secret }; // a secret stays out of the clipboard history
void copy(StatusLine& status, const QString& text, const QString& copied, const QString& notCopied,
    Text kind = Text::ordinary);
// The one that the user prefers for this type of content. The status line calls it by the name: "Calendar".
void openApplication(StatusLine& status, const QString& contentType, const QString& name);
void openSettings(StatusLine& status, const std::function<void()>& open = Launch::desktopSettings);
void reveal(StatusLine& status, const QString& path);

}
