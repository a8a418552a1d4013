#pragma once

#include "FileSearch/FileSearchMatch.h"

#include <QStringList>

#include <stop_token>

// Looks for files on the disk itself, as far as that goes in less than a second. Answers while there is no index yet.
namespace BoundedFileFallbackSearch {

QList<FileSearchMatch> scan(
    const QString& searchText, const QStringList& roots, qsizetype limit, std::stop_token stop = {});

}
