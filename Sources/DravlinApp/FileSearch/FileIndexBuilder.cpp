#include "FileSearch/FileIndexBuilder.h"

#include <QHash>

namespace {

using Clock = FileIndex::Clock;

class IndexingVisitor : public FolderVisitor {
public:
    IndexingVisitor(const FileIndex* former, Clock::time_point readAgainBefore)
        : m_readAgainBefore(readAgainBefore), m_former(former)
    {
    }

    std::optional<KnownFolder> enter(const QString& path) override
    {
        const auto version = FolderVersion::of(path);
        const FileIndex::Part* const former = formerPartOf(path);
        if (former && version && former->version == version
            && !(former->readAt < m_readAgainBefore && hasTimeForOldFolders())) {
            m_parts.push_back(*former);
            return summaryOf(*former->folder);
        }
        m_begun.insert(path, {m_parts.size(), std::make_shared<IndexedFolder>(path), version});
        m_parts.push_back({m_begun[path].folder, std::nullopt, Clock::now()});
        return std::nullopt;
    }

    void find(const FoundFile& file) override { m_begun[file.folder].folder->add(file); }

    void leave(const QString& path) override
    {
        const Begun& begun = m_begun[path];
        begun.folder->finish();
        m_parts[begun.place].version = begun.version;
    }

    // Folders that hold what they held are the same as before.
    std::vector<FileIndex::Part> takeParts()
    {
        for (const Begun& begun : std::as_const(m_begun)) {
            const FileIndex::Part* const former = formerPartOf(begun.folder->path());
            if (former && *former->folder == *begun.folder)
                m_parts[begun.place].folder = former->folder;
        }
        return std::move(m_parts);
    }

private:
    struct Begun {
        std::size_t place;
        std::shared_ptr<IndexedFolder> folder;
        std::optional<FolderVersion> version;
    };

    const FileIndex::Part* formerPartOf(const QString& path) const
    {
        return m_former ? m_former->partOf(path) : nullptr;
    }

    // New files mustn't wait until all the old ones have been looked at again. But each walk reads at least one old
    // folder, however long it takes to get there, or they would never come to an end.
    bool hasTimeForOldFolders()
    {
        if (!m_endForOldFolders)
            m_endForOldFolders = Clock::now() + std::chrono::milliseconds(300);
        return Clock::now() < m_endForOldFolders;
    }

    static KnownFolder summaryOf(const IndexedFolder& folder)
    {
        KnownFolder summary{int(folder.entries().size()), {}};
        for (const IndexedFolder::Entry& entry : folder.entries()) {
            if (entry.isDirectory)
                summary.folders.append(folder.name(entry).toString());
        }
        return summary;
    }

    const Clock::time_point m_readAgainBefore;
    std::optional<Clock::time_point> m_endForOldFolders;
    const FileIndex* const m_former;
    QHash<QString, Begun> m_begun; // the roots take turns
    std::vector<FileIndex::Part> m_parts;
};

}

FileIndex FileIndexBuilder::build(const QStringList& roots, std::chrono::milliseconds longestTime, std::stop_token stop,
    const FileIndex* former, Clock::time_point readAgainBefore)
{
    const FolderWalk walk{.examinedFiles = 1'000'000, .time = longestTime, .deepestEnteredFolder = 32};
    IndexingVisitor visitor(former, readAgainBefore);
    const FolderWalk::End end = walk.run(roots, stop, visitor);
    return FileIndex(visitor.takeParts(), end);
}
