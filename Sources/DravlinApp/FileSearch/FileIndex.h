#pragma once

#include "FileSearch/FileRelevance.h"
#include "FileSearch/FolderWalk.h"

#include "Ranking/LauncherTextRanker.h"

#include <vector>

// Everything below the search folders as one walk found it, laid out to be searched on every keystroke.
class FileIndex {
public:
    static constexpr FileRelevance relevance{.folder = 18, .file = -4};

    // Most files of one folder come one after the other.
    void add(const FoundFile& file);
    void finish(FolderWalk::End end); // and gives back the memory that was kept for more files

    FolderWalk::End walkEnd() const { return m_walkEnd; }

    bool isEmpty() const { return m_entries.empty(); }
    // Whether no name has come to the folders in it since, and none has gone. The roots aren't in it.
    bool isCurrent(std::stop_token stop = {}) const;
    std::size_t size() const { return m_entries.size(); }

    // The best first, and always room for one.
    QList<FileSearchMatch> search(const QString& searchText, qsizetype limit, std::stop_token stop = {}) const;

private:
    struct Folder {
        QString path;
        QString normalizedHint; // as the ranker reads the path
        QChar initial; // of the hint
        std::size_t end; // of its files
    };
    struct Entry {
        std::optional<Date> modificationDate;
        quint32 nameStart;
        quint32 candidateStart;
        quint16 nameSize;
        quint16 candidateSize;
        bool isDirectory;
    };
    // Of a name as the ranker reads it. Most names lack one that a good match needs, and aren't looked at any closer.
    struct Traits {
        quint64 letters;
        quint64 pairs; // of letters side by side, and of the first and the last one with what is beyond them

        bool include(const Traits& others) const
        {
            return (letters & others.letters) == others.letters && (pairs & others.pairs) == others.pairs;
        }
    };
    FoundFile file(const Folder& folder, const Entry& entry) const;
    LauncherTextRanker::Candidate candidate(const Entry& entry) const;

    FolderWalk::End m_walkEnd = FolderWalk::End::everythingFound;
    std::vector<Folder> m_folders;
    std::vector<Entry> m_entries;
    std::vector<Traits> m_traits; // of each entry
    // Of all entries. A block of memory for each would take more room than what stands in it.
    QString m_names;
    QByteArray m_candidates; // packed: all that the files are found by, but for their paths
};

namespace FileIndexBuilder {

FileIndex build(const QStringList& roots, std::chrono::milliseconds longestTime = std::chrono::seconds(5),
    std::stop_token stop = {});

}
