#pragma once

#include "FileSearch/FileIndex.h"

namespace FileIndexBuilder {

// Reads what the former index doesn't know, or what has changed since. Changes inside files can't be told from their
// folders, so it also reads some of those again that were last read before the given time.
FileIndex build(const QStringList& roots, std::chrono::milliseconds longestTime = std::chrono::seconds(5),
    std::stop_token stop = {}, const FileIndex* former = nullptr, FileIndex::Clock::time_point readAgainBefore = {});

}
