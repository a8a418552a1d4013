#pragma once

#include <QStringList>

#include <chrono>
#include <stop_token>

// The index of files that some desktops keep.
namespace SystemFileIndex {

// Paths of files whose names contain the text, in any letter case and with or without accents; the latest changes come
// first. Ends after the given time with what has arrived, and with nothing where the desktop has no such index.
QStringList filesNamed(const QString& text, int limit, std::chrono::milliseconds time, std::stop_token stop = {});

}
