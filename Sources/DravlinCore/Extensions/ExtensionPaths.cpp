#include "Extensions/ExtensionPaths.h"

#include <QFileInfo>

std::optional<QString> ExtensionPaths::resolved(const QString& path)
{
    const QString real = path.contains(QChar::Null) ? QString() : QFileInfo(path).canonicalFilePath();
    return real.startsWith(u'/') ? std::optional(real) : std::nullopt;
}

bool ExtensionPaths::isContained(const QString& path, const QString& folder)
{
    return path != folder && path.startsWith(folder.endsWith(u'/') ? folder : folder + u'/');
}

bool ExtensionPaths::isExecutableFile(const QString& path)
{
    const QFileInfo file(path);
    return file.isFile() && file.isExecutable();
}

std::optional<QString> ExtensionPaths::containedExecutable(const QString& folder, const QString& relativePath)
{
    const auto program = resolved(folder + u'/' + relativePath);
    return program && isContained(*program, folder) && isExecutableFile(*program) ? program : std::nullopt;
}
