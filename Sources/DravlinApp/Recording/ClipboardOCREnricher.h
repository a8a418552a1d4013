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
// that is cut off by the end comes up again with the next back-fill.
class ClipboardOCREnricher {
public:
    static constexpr qsizetype maximumQueueDepth = 64;

    // Calls `enriched`, on that thread, after each image that it has tried to read.
    explicit ClipboardOCREnricher(
        std::shared_ptr<ClipboardStorage> storage, std::function<void()> enriched = [] {},
        ClipboardTextRecognizing recognizer = recognizeCopiedText);

    // Any items. Those beyond the queue's room aren't lost, since the history still has them.
    void enqueue(const QStringList& itemIDs);
    void enqueueBackfill();

    // On the caller's thread. Whether the image's text, or that it has none, is known now.
    bool enrichNow(const QString& itemID) { return enrich(itemID, {}); }

private:
    void work(const std::stop_token& stop);
    std::optional<QString> nextItem(const QSet<QString>& tried);
    bool enrich(const QString& itemID, const std::stop_token& stop);

    const std::shared_ptr<ClipboardStorage> m_storage;
    const std::function<void()> m_enriched;
    const ClipboardTextRecognizing m_recognizer;

    std::mutex m_mutex; // guards these
    std::condition_variable_any m_awakened;
    bool m_isAwake = false;
    QStringList m_pendingIDs;

    std::jthread m_worker; // ends before what it uses
};
