#pragma once

#include <QByteArray>
#include <QString>

#include <functional>

// Goes through the first 64 folders in this one, in the order of their names, and hands over each one's resolved path
// and its manifest. A folder without a manifest takes its place and is passed over.
//
// Gives the number of those that were rejected: for a link, for a manifest that can't be read, or because `take` threw.
qsizetype forEachExtensionFolder(
    const QString& folder, const std::function<void(const QString& rootPath, const QByteArray& manifest)>& take);
