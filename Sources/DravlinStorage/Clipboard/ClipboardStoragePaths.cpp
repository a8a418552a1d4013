#include "Clipboard/ClipboardStoragePaths.h"

#include "Base/Files.h"
#include "Base/UserFolders.h"

#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;

ClipboardStoragePaths::ClipboardStoragePaths(const QString& rootFolder)
    : root(QDir::cleanPath(rootFolder)), database(root + "/Database/dravlin.sqlite"_L1),
      attachments(root + "/Attachments"_L1), backups(root + "/Backups"_L1)
{
}

ClipboardStoragePaths ClipboardStoragePaths::applicationSupport(const QString& bundleIdentifier)
{
    return ClipboardStoragePaths(UserFolders::applicationSupport(bundleIdentifier));
}

void ClipboardStoragePaths::prepareDirectories() const
{
    for (const QString& folder : {QFileInfo(database).path(), attachments, backups})
        Files::createFolder(folder);
    // It may have been there before, open to others.
    QFile::setPermissions(root, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}
