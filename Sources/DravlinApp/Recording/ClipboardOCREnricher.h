#pragma once

#include "Clipboard/ClipboardStorage.h"

#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

// Gives the text in a picture file, or throws.
using ClipboardTextRecognizing = std::function<QString(const QByteArray& picture, const std::stop_token& stop)>;

// Its first 12,000 characters, read on this machine.
QString recognizeCopiedText(const QByteArray& picture, const std::stop_token& stop);

// Finds the text in copied images, so that a search finds them by their words and they can be pasted as text. A thread
// of low priority takes one image at a time: first those that are queued, then whatever else the history has left. One
// that is cut off by the end comes up again with the next back-fill. What earlier versions have read is read anew while
// there is nothing else, with long rests.
class ClipboardOCREnricher {
public:
    static constexpr qsizetype maximumQueueDepth = 64;
    static constexpr std::chrono::minutes usualRest{1};

    // Calls `enriched`, on that thread, after each image that it has tried to read.
    explicit ClipboardOCREnricher(
        std::shared_ptr<ClipboardStorage> storage, std::function<void()> enriched = [] {},
        ClipboardTextRecognizing recognizer = recognizeCopiedText, std::chrono::milliseconds shortestRest = usualRest);

    // Any items. Those beyond the queue's room aren't lost, since the history still has them.
    void enqueue(const QStringList& itemIDs);
    void enqueueBackfill();

    // On the caller's thread. Whether the image's text, or that it has none, is known now.
    bool enrichNow(const QString& itemID) { return enrich(itemID, {}); }

private:
    void work(const std::stop_token& stop);
    bool awakens(std::optional<std::chrono::milliseconds> within, const std::stop_token& stop);
    void readWhatIsNew(const std::stop_token& stop);
    std::optional<QString> nextItem(const QSet<QString>& tried);
    using Images = QList<StoredClipboardItem> (ClipboardStorage::*)(qint64) const;
    std::optional<QString> firstOf(Images images, const QSet<QString>& tried) const;
    bool enrich(const QString& itemID, const std::stop_token& stop);

    const std::shared_ptr<ClipboardStorage> m_storage;
    const std::function<void()> m_enriched;
    const ClipboardTextRecognizing m_recognizer;
    const std::chrono::milliseconds m_shortestRest;

    std::mutex m_mutex; // guards these
    std::condition_variable_any m_awakened;
    bool m_isAwake = false;
    QStringList m_pendingIDs;

    std::jthread m_worker; // ends before what it uses
};
