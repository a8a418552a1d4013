#pragma once

#include <QTemporaryDir>
#include <QTemporaryFile>

// Fills a folder with so many files and folders, named as those of a person who writes, takes pictures and programs.
// Gives their paths below it.
QStringList generateTree(const QString& root, int count);

// A folder with 200,000 of them.
class GeneratedTree {
public:
    static constexpr int fileCount = 200'000;

    // Made on first use, and gone with the process.
    static const GeneratedTree& shared();

    QString root() const { return m_folder.path(); }
    // Holds the paths below the root, one a line.
    QString listFile() const { return m_list.fileName(); }

private:
    GeneratedTree();

    QTemporaryDir m_folder;
    QTemporaryFile m_list;
};
