#pragma once

#include "FileSearch/FileSearchMatch.h"

#include "Support/Testing.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

// A folder with files and folders of its own.
class FileSearchTesting : public testing::Test {
protected:
    QString path(const QString& relativePath) const { return m_folder.filePath(relativePath); }
    QString root() const { return m_folder.path(); }

    // A path that ends in "/" makes a folder.
    void make(const QStringList& relativePaths) const
    {
        for (const QString& relativePath : relativePaths) {
            QDir().mkpath(path(relativePath.first(relativePath.lastIndexOf(u'/') + 1)));
            EXPECT_TRUE(relativePath.endsWith(u'/') || QFile(path(relativePath)).open(QFile::WriteOnly));
        }
    }

    QStringList pathsOf(const QList<FileSearchMatch>& matches) const
    {
        QStringList paths;
        for (const FileSearchMatch& match : matches)
            paths.append(QDir(root()).relativeFilePath(match.item.path));
        return paths;
    }

private:
    const QTemporaryDir m_folder;
};
