#pragma once

#include "FileSearch/FileRelevance.h"
#include "FileSearch/FolderVersion.h"
#include "FileSearch/IndexedFolder.h"

#include <QHash>

#include <memory>

// Everything below the search folders as walks found it.
class FileIndex {
public:
    using Clock = std::chrono::steady_clock;
    static constexpr FileRelevance relevance{.folder = 18, .file = -4};

    struct Part {
        std::shared_ptr<const IndexedFolder> folder; // the same in the next index, as long as nothing changes in it
        std::optional<FolderVersion> version; // nothing where the folder has to be read again
        Clock::time_point readAt;
    };

    explicit FileIndex(std::vector<Part> parts = {}, FolderWalk::End walkEnd = FolderWalk::End::everythingFound);

    const std::vector<Part>& parts() const { return m_parts; }
    const Part* partOf(const QString& folder) const; // nothing where no walk has been
    FolderWalk::End walkEnd() const { return m_walkEnd; }
    std::size_t size() const { return m_traits.size(); }
    bool isEmpty() const { return m_traits.empty(); }
    bool isAllReadSince(Clock::time_point time) const
    {
        return std::ranges::all_of(m_parts, [&](const Part& part) { return part.readAt >= time; });
    }
    bool findsTheSameAs(const FileIndex& former) const;

    // The best first, and always room for one.
    QList<FileSearchMatch> search(const QString& searchText, qsizetype limit, std::stop_token stop = {}) const;
    // Of these files, however many others fit better.
    QList<FileSearchMatch> matchesAmong(const QStringList& paths, const QString& searchText) const;

private:
    std::vector<Part> m_parts;
    QHash<QString, std::size_t> m_places; // of the parts, by their folders
    FolderWalk::End m_walkEnd;
    // Side by side, as most of what there is needs no closer look.
    struct Outline {
        QChar initial; // of the folder's hint
        std::size_t end; // of its traits
    };
    std::vector<Outline> m_outlines; // of each part
    std::vector<IndexedFolder::Traits> m_traits; // of all files
};
