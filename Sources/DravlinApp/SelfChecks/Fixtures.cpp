#include "SelfChecks/Fixtures.h"

#include "Base/Files.h"
#include "Base/UserFolders.h"
#include "System/PreferenceSuite.h"

#include <QDir>

#include <filesystem>

using namespace Qt::StringLiterals;

namespace {

// Of a link only the link goes. QDir::removeRecursively would empty the folder that it leads to.
void removeTree(const QString& path)
{
    std::error_code ignored;
    std::filesystem::remove_all(QFile::encodeName(path).toStdString(), ignored);
}

}

FixtureFolder FixtureFolder::temporary(const QString& prefix)
{
    return FixtureFolder(QDir::temp().filePath(prefix + newUpperCaseUUID()));
}

FixtureFolder FixtureFolder::inCaches(const QString& name)
{
    return FixtureFolder(UserFolders::caches() + u'/' + name);
}

FixtureFolder::FixtureFolder(const QString& path)
{
    removeTree(path);
    if (QFileInfo::exists(path)) // a link that resists would lead the run, and its clean-up, into somebody's folder
        throw Error(FileError::unwritable, {path});
    Files::createFolder(path);
    m_path = QFileInfo(path).canonicalFilePath();
}

FixtureFolder::~FixtureFolder() { removeTree(m_path); }

void makeLink(const QString& target, const QString& path)
{
    require(QFile::link(target, path), FileError::unwritable, {path});
}

PrivateSuite::~PrivateSuite()
{
    try {
        PreferenceSuite(m_name).remove();
    } catch (const Error<FileError>&) {
        // Then nothing could be stored in it either.
    }
}
