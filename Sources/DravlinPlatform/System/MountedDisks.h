#pragma once

#include <QStringList>

#include <functional>
#include <map>
#include <optional>

// The file systems as they are mounted right now. One on a server that is gone doesn't fail: whatever looks into it
// never returns. So look here first, off the main thread.
class MountedDisks {
public:
    MountedDisks();
    using Kinds = std::map<QString, QString>; // by the folder in which each begins
    MountedDisks(Kinds kinds, std::function<void(const QString& folder)> ask); // `ask` returns when the disk answers

    // The same place without links on the way to it. Nothing where that leads to a disk that doesn't answer.
    std::optional<QString> placeOf(const QString& path);
    bool answersAt(const QString& path) { return placeOf(path).has_value(); }

    // Whether that holds for each name in the folder too, as for whoever lists it.
    bool answersForNamesIn(const QString& folder);

    // Where no search below this folder may go on: at disks that don't answer, and at what the kernel only shows as
    // files, such as /proc.
    QStringList closedFoldersWithin(const QString& folder);

    // Those that people plug in or connect to, by the folders in which they begin, as long as they answer.
    QStringList volumes();

private:
    bool answers(const QString& mountedFolder);

    const Kinds m_kinds;
    const std::function<void(const QString& folder)> m_ask;
    std::map<QString, bool> m_answers; // asked once each
};
