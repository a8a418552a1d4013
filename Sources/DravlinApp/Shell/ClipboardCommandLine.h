#pragma once

#include <QStringList>

#include <optional>

// What a terminal or a script can do with the clipboard history.
namespace ClipboardCommandLine {

// The exit status, or nothing when the arguments ask for none of it. Call it before any thread starts.
std::optional<int> run(const QStringList& arguments);

}
