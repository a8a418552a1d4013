#pragma once

#include "FileSearch/FileSearchMatch.h"

#include <QStringList>

#include <stop_token>

// Looks for files in the index that the desktop keeps, if it has one.
namespace SystemFileSearch {

// What the index finds below the search folders within an instant.
QList<FileSearchMatch> search(
    const QString& searchText, const QStringList& roots, qsizetype limit, std::stop_token stop = {});

// The index knows files everywhere, and some that are gone.
QList<FileSearchMatch> matchesAmong(
    const QStringList& paths, const QString& searchText, const QStringList& roots, qsizetype limit);

}
