#pragma once

#include "FileSearch/FileIndex.h"
#include "FileSearch/FileSearchLocationStore.h"

#include <QObject>
#include <QThreadPool>

#include <atomic>
#include <memory>
#include <mutex>

// Finds files and folders below the search folders: in an index that is built in the background, on the disk itself as
// long as there is none, and in the desktop's own index where it has one. Its calls block; any thread may make them.
class FileSearchProvider : public QObject {
    Q_OBJECT

public:
    FileSearchProvider(); // looks in the folders that the user chose
    // In these alone, without the desktop's index.
    explicit FileSearchProvider(const QStringList& roots, std::chrono::milliseconds firstWalk = defaultFirstWalk);
    ~FileSearchProvider() override;

    QList<FileSearchLocation> searchLocations() const;

    // What a search can find in them so far, as the latest index knows it: this asks no disk. Locations that take long
    // to read are read again, each time for longer.
    enum class Reach { everything, stillReading, tooManyFiles, tooSlow };
    Reach reach() const;

    static constexpr qsizetype fewestCharacters = 2;
    // The best first. Nothing for a text of fewer characters, or once stopped. Those of the files in use that fit
    // are always among them, beyond the limit where others fit better.
    QList<FileSearchMatch> search(
        const QString& query, qsizetype limit, std::stop_token stop = {}, const QStringList& filesInUse = {});

    // Brings the index up to date with the disk, in the background.
    void primeIndex();
    void rebuildIndex(std::stop_token stop = {}); // and waits for it

Q_SIGNALS:
    void indexChanged(); // in the background, so that a search may now find more

private:
    static constexpr std::chrono::milliseconds defaultFirstWalk{5000};

    struct Built {
        FileIndex index;
        QStringList roots;
        std::chrono::milliseconds longestWalk;

        bool mayGrow() const; // since the disk was too slow for this walk, but not for any
    };
    QStringList roots() const;
    std::shared_ptr<const Built> builtFor(const QStringList& roots) const;
    void beginUpdate();
    void update(std::stop_source build);
    // Reads what has changed since the former time, and goes on later where that took too long. Answers whether a
    // search may now find something else.
    bool renew(const QStringList& roots, const std::shared_ptr<const Built>& former,
        std::chrono::milliseconds longestWalk, std::stop_source build);

    const std::optional<QStringList> m_fixedRoots;
    const FileSearchLocationStore m_locations;

    mutable std::mutex m_mutex;
    std::shared_ptr<const Built> m_built;
    std::stop_source m_build{std::nostopstate}; // the latest build, as long as it runs
    const std::chrono::milliseconds m_firstWalk = defaultFirstWalk;
    std::atomic<std::chrono::milliseconds> m_longestWalk = m_firstWalk; // of the next one in the background
    bool m_isEnding = false;
    std::atomic<FileIndex::Clock::time_point> m_restsUntil;
    // Moves on only as somebody searches. Else a slow disk would be read all day for nobody.
    std::atomic<FileIndex::Clock::time_point> m_readAgainBefore;
    QThreadPool m_background; // ends before what it uses
};
