#pragma once

#include "X11/DesktopError.h"

#include <QByteArray>
#include <QSet>

#include <algorithm>
#include <chrono>
#include <memory>
#include <stop_token>

// The formats of a clipboard go by the names in ClipboardKnownPasteboardType, whatever the desktop calls them. A colour
// has one more form on the desktop: four 16-bit numbers, red, green, blue, alpha.
inline const QString nativeColorPasteboardType = QStringLiteral("application/x-color");

// What FileKey gives.
inline const QString fileKeyPasteboardType = QStringLiteral("application/vnd.portal.filetransfer");

// Lists of copied files that also tell whether they are to be moved. Most file managers know the first one, and MATE's
// the second one alone.
inline constexpr QLatin1StringView fileListPasteboardTypes[] = {
    QLatin1StringView("x-special/gnome-copied-files"), QLatin1StringView("x-special/mate-copied-files")};

inline bool holdsFileList(const QSet<QString>& types)
{
    return std::ranges::any_of(fileListPasteboardTypes, [&](QLatin1StringView list) { return types.contains(list); });
}

struct PasteboardRepresentation {
    QString type;
    QByteArray data;

    bool operator==(const PasteboardRepresentation&) const = default;
};

// One look at what is on a clipboard. Formats are fetched when they are asked for.
class PasteboardContents {
public:
    virtual ~PasteboardContents() = default;

    // The formats of each item. A copied list of files has one item for each of them.
    virtual const QList<QSet<QString>>& itemTypes() const = 0;
    // Nothing when the item doesn't give this format after all. Throws tooLarge or noAnswer.
    virtual std::optional<QByteArray> data(qsizetype item, const QString& type, qint64 maximumBytes) = 0;
};

// For how long the program that copied is heard in one conversation, and what ends that early.
struct PasteboardPatience {
    int timesUsual = 1;
    std::stop_token stop = {};
};

struct PasteboardCopy {
    qint64 change = 0; // the last one that brought it
    bool isHandedOn = false; // by that change
    std::optional<qint64> lengthOfText = {}; // if it was refused, or was there before us
    // While a key is held, the same copy comes again at once.
    std::chrono::steady_clock::time_point seen = std::chrono::steady_clock::now();
};

class Pasteboard {
public:
    // What the user copies and pastes.
    static std::shared_ptr<Pasteboard> general();
    // One that this process keeps for itself, the same for each equal name.
    static std::shared_ptr<Pasteboard> named(const QString& name);

    virtual ~Pasteboard() = default;

    // All calls may come from any thread. This one never waits for another program.
    virtual qint64 changeCount() = 0;
    // Sleeps until the count is another one, or until the stop. Returns at once where the desktop doesn't tell. One
    // thread at a time may wait.
    virtual void awaitChange(qint64 /*from*/, std::stop_token) { }
    // Whether the last copy passed X11 by, as those of a Wayland desktop's native programs may: then its clipboard
    // still belongs to whoever copied there before.
    virtual bool passedX11By() { return false; }
    // Whether the last change may only hand on the former copy, whose program has ended or given it up. Throws
    // noAnswer.
    virtual bool isHandedOn(const PasteboardCopy& /*former*/, qint64 /*last*/) { return false; }
    // Whether that may also be the last text before a picture: some clipboard managers keep texts alone.
    virtual bool mayBringBackOlderText() { return false; }
    // In bytes, none of which is read. Only where a secret is known by that when it is handed on.
    virtual std::optional<qint64> lengthOfText() { return std::nullopt; }

    // The program that copied may take its time with these, or hang for some seconds. The names of the formats of all
    // items, with the markers of concealed and auto-generated content where the desktop has its own ways to tell.
    virtual QSet<QString> typeNames(const PasteboardPatience& = {}) = 0;
    virtual std::unique_ptr<PasteboardContents> contents(const PasteboardPatience& = {}) = 0;

    // The text alone, from the program that has copied by now: it may take its time, and another may copy meanwhile, to
    // whom a second question would go. Nothing where it takes more than one.
    virtual std::optional<QByteArray> textAtOnce(qint64 /*maximumBytes*/) { return std::nullopt; }

    // Replaces everything by one item, in one step. Throws refused; then the old contents are still there.
    virtual void write(const QList<PasteboardRepresentation>& representations) = 0;
    // What a process wrote is gone when it ends, unless a clipboard manager took it. One that must end early enough to
    // leave nothing behind waits here until others have copied something.
    virtual void waitUntilReplaced() = 0;
    // How often other programs have read what this one wrote, also as the primary selection. Nothing where the desktop
    // doesn't tell.
    virtual std::optional<qint64> readCount() { return std::nullopt; }
};
