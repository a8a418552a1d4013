#pragma once

#include "FileSearch/FileRelevance.h"

#include <QStringList>

#include <stop_token>

// Looks for files in the index that the desktop keeps, if it has one.
namespace SystemFileSearch {

// What the index finds below the search folders within an instant.
QList<FileSearchMatch> search(
    const QString& searchText, const QStringList& roots, qsizetype limit, std::stop_token stop = {});

// Of files that may lie anywhere, or be gone.
QList<FileSearchMatch> matchesAmong(const QStringList& paths, const QString& searchText, const QStringList& roots,
    qsizetype limit, const FileRelevance& relevance = {.folder = 22, .file = 0});

}
