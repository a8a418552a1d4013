#pragma once

#include "Base/Error.h"

#include <QStringList>

#include <functional>

// Goes through the first 64 folders in this one, in the order of their names, and hands over each one's resolved path
// and its manifest. A folder without a manifest takes its place and is passed over.
//
// Gives those that were left out, for a link, for a manifest that can't be read, or because `take` threw. Each stands
// with the reason, such as "greetings: missingKey("aliases")".
QStringList forEachExtensionFolder(
    const QString& folder, const std::function<void(const QString& rootPath, const QByteArray& manifest)>& take);

// What is wrong with a manifest, for whoever wrote it.
QString manifestFault(const AnyError& error, const QByteArray& manifest);

// Where there is room for one line: the first, and how many more there are.
QString shortened(const QStringList& leftOut);
