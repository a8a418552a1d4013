#pragma once

#include <QString>

#include <optional>

// Where the paths of an extension really lead. Others made its folder, and a link in it may point anywhere.
namespace ExtensionPaths {

// Absolute and without links, "." and ".."; nothing where there is no such file.
std::optional<QString> resolved(const QString& path);

// Both as resolved() gives them. A folder doesn't contain itself.
bool isContained(const QString& path, const QString& folder);

// A folder is none.
bool isExecutableFile(const QString& path);

// The resolved path of a program, if it lies inside this resolved folder.
std::optional<QString> containedExecutable(const QString& folder, const QString& relativePath);

}
