#pragma once

#include "Launcher/LauncherSearch.h"
#include "Launcher/ResultMerging.h"

#include <functional>
#include <stop_token>

class ApplicationCatalog;
class ClipboardStorage;
class FileSearchProvider;

// What the launcher searches. All of them answer on any thread.
struct SearchedSources {
    std::shared_ptr<ClipboardStorage> clipboard; // null where the history can't be opened
    std::shared_ptr<ApplicationCatalog> applications;
    std::shared_ptr<FileSearchProvider> files;
    QList<CommandDescriptor> commands;
};

using SourceQuery = std::function<SourceAnswer(std::stop_token)>;

// The sources that have something to say to this search, and how to ask each of them.
std::map<ResultSource, SourceQuery> sourceQueries(const LauncherSearch& search, const SearchedSources& sources);
