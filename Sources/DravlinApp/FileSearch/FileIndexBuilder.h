#pragma once

#include "FileSearch/FileIndex.h"

namespace FileIndexBuilder {

// Reads what the former index doesn't know, or what has changed since.
FileIndex build(const QStringList& roots, std::chrono::milliseconds longestTime = std::chrono::seconds(5),
    std::stop_token stop = {}, const FileIndex* former = nullptr);

}
