#pragma once

#include "FileSearch/FileSearchProvider.h"

// Nothing where a search finds all files. The second text tells where the user can choose other locations.
std::optional<QString> whyFilesAreMissing(FileSearchProvider::Reach reach, const QString& whereToChoose);
