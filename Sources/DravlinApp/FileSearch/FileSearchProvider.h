#pragma once

#include "FileSearch/FileIndex.h"
#include "FileSearch/FileSearchLocationStore.h"

#include <QThreadPool>

#include <memory>
#include <mutex>

// Finds files and folders below the search folders: in an index that is built in the background, on the disk itself as
// long as there is none, and in the desktop's own index where it has one. Its calls block; any thread may make them.
class FileSearchProvider {
public:
    FileSearchProvider(); // looks in the folders that the user chose
    explicit FileSearchProvider(const QStringList& roots); // in these alone, without the desktop's index
    ~FileSearchProvider();

    QList<FileSearchLocation> searchLocations() const;

    // The best first. Nothing for a text of a single character, or once stopped.
    QList<FileSearchMatch> search(const QString& query, qsizetype limit, std::stop_token stop = {});

    void primeIndex(); // in the background, unless there is a recent one for the present folders
    void rebuildIndex(std::stop_token stop = {}); // and waits for it

private:
    struct Built {
        FileIndex index;
        QStringList roots;
        std::chrono::steady_clock::time_point time;
    };
    QStringList roots() const;
    std::shared_ptr<const Built> builtFor(const QStringList& roots) const;
    void build(const QStringList& roots, std::stop_source build);

    const std::optional<QStringList> m_fixedRoots;
    const FileSearchLocationStore m_locations;

    mutable std::mutex m_mutex;
    std::shared_ptr<const Built> m_built;
    std::stop_source m_build{std::nostopstate}; // the latest build, as long as it runs
    QThreadPool m_background; // ends before what it uses
};
