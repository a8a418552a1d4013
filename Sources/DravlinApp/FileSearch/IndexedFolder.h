#pragma once

#include "FileSearch/FolderWalk.h"

#include "Ranking/LauncherTextRanker.h"

#include <vector>

// What a folder held when it was read, laid out to be searched on every keystroke.
class IndexedFolder {
public:
    // Of a name as the ranker reads it. Most names lack one that a good match needs, and aren't looked at any closer.
    struct Traits {
        quint64 letters;
        quint64 pairs; // of letters side by side, and of the first and the last one with what is beyond them

        bool include(const Traits& others) const
        {
            return (letters & others.letters) == others.letters && (pairs & others.pairs) == others.pairs;
        }
    };
    // Sets of letters, and of letters that stand side by side. Some share a place.
    static quint64 lettersOf(QStringView text);
    static quint64 pairsOf(const QString& text);

    struct Entry {
        std::optional<Date> modificationDate;
        quint32 nameStart;
        quint32 candidateStart;
        quint16 nameSize;
        quint16 candidateSize;
        bool isDirectory;

        bool operator==(const Entry&) const = default;
    };

    explicit IndexedFolder(const QString& path);
    void add(const FoundFile& file);
    void finish(); // gives back the memory that was kept for more files

    bool operator==(const IndexedFolder& other) const;

    const QString& path() const { return m_path; }
    const QString& normalizedHint() const { return m_normalizedHint; }
    const std::vector<Entry>& entries() const { return m_entries; }
    const std::vector<Traits>& traits() const { return m_traits; } // of each entry

    QStringView name(const Entry& entry) const { return QStringView(m_names).sliced(entry.nameStart, entry.nameSize); }
    FoundFile file(const Entry& entry) const;
    LauncherTextRanker::Candidate candidate(const Entry& entry) const;

private:
    QString m_path;
    QString m_normalizedHint; // as the ranker reads the path
    std::vector<Entry> m_entries;
    std::vector<Traits> m_traits;
    // Of all entries. A block of memory for each would take more room than what stands in it.
    QString m_names;
    QByteArray m_candidates; // packed: all that the files are found by, but for their paths
};
