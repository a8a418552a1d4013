#pragma once

#include "Base/Descriptor.h"
#include "Base/Error.h"

#include <QByteArray>
#include <QString>

#include <array>
#include <functional>
#include <optional>

enum class FileError { // each carries the path
    notFound,
    notRegularFile, // a folder, a device, a pipe; below a folder of others also a link
    tooLarge,
    unreadable,
    unwritable,
    diskFull
};
QString describe(const Error<FileError>& error);

// Whole files, with a limit on what is read and nobody else let in. All of these throw FileError.
namespace Files {

// A file of the user's own. Links are followed: people keep their settings elsewhere and link to them.
QByteArray read(const QString& path, qint64 maximumBytes);

// By its text alone it names something below a folder: without "..", without backslashes, which other systems take for
// slashes, and without a NUL, where the system would end it.
bool isPlainRelativePath(const QString& path);

// A file below a folder whose contents others made, such as an extension. No link is followed on the way down, so the
// path can't lead out of the folder, whatever changes there meanwhile.
QByteArray readBelow(const QString& folder, const QString& relativePath, qint64 maximumBytes);
// The same piece by piece, for a file that may be too large to hold.
using TakePiece = std::function<void(QByteArrayView)>;
void readBelow(const QString& folder, const QString& relativePath, qint64 maximumBytes, const TakePiece& take);
// The size of a file that readBelow would read; throws where that would.
qint64 sizeBelow(const QString& folder, const QString& relativePath, qint64 maximumBytes);

// Tells one state of a file from another.
using Stamp = std::array<qint64, 5>;

// Replaces the file in one step: after a crash or a full disk the old contents are still there. Readable by the user
// alone, as is each folder that createFolder makes on the way to its path.
Stamp write(const QString& path, const QByteArray& contents);
// The same piece by piece. If the giver throws, nothing has changed.
using GivePieces = std::function<void(const TakePiece&)>;
Stamp write(const QString& path, const GivePieces& give);

// Holds on to the file without opening its contents. Nothing only where there is none: one that merely can't be looked
// at throws, and so does a link that leads nowhere, since it may lead to a disk that comes back.
std::optional<Descriptor> find(const QString& path);
Stamp stampOf(int descriptor, const QString& path);

void createFolder(const QString& path);
// For a file that Dravlin can do without but can't read: it may be that of a newer version, or one with a slip of its
// editor. So it stays, under a name of its own.
void writeAndKeepUnusable(const QString& path, const QByteArray& contents);

// Reads as readBelow does, and writes as write does.
void copyBelow(const QString& folder, const QString& relativePath, qint64 maximumBytes, const QString& destination);

void remove(const QString& path); // if it is there

// Waits for its turn at a folder, among the threads of all processes that ask for one. It lasts as long as the result.
[[nodiscard]] Descriptor lockFolder(const QString& path);

}
