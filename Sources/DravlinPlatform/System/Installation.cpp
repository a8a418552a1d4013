#include "System/Installation.h"

#include <QDir>

#include <filesystem>

using namespace Qt::StringLiterals;

namespace {

QString helperFolder(const QString& programFile)
{
    return QDir::cleanPath(programFile + QLatin1StringView("/../" DRAVLIN_WAY_TO_HELPERS));
}

}

Installation Installation::running()
{
    std::error_code error;
    QString file = QFile::decodeName(std::filesystem::read_symlink("/proc/self/exe", error).c_str());
    if (error)
        qFatal("Dravlin can't find its own file without /proc");
    // So the system calls it once an upgrade has put another file in its place.
    if (const auto replaced = " (deleted)"_L1; file.endsWith(replaced))
        file.chop(replaced.size());
    return {file};
}

bool Installation::isPackaged() const
{
    const QString helpers = helperFolder(programFile);
    return QFileInfo(helpers).isDir()
        && QDir::cleanPath(helpers + QLatin1StringView("/" DRAVLIN_WAY_TO_PROGRAM)) == programFile;
}

QString Installation::helperPath(const QString& name) const
{
    return QDir(isPackaged() ? helperFolder(programFile) : QFileInfo(programFile).path()).filePath(name);
}
