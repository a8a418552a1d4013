#include "Recording/ClipboardOCREnricher.h"

#include "Integrations/LifecycleLog.h"
#include "Media/TextRecognition.h"
#include "System/ThreadPriority.h"
#include "Text/Characters.h"

using enum ClipboardEnrichmentState;

QString recognizeCopiedText(const QByteArray& picture, const std::stop_token& stop)
{
    constexpr qsizetype maximumCharacters = 12'000;
    QStringList lines;
    for (const RecognizedLine& line : TextRecognition::linesIn(picture, stop))
        lines.append(line.text);
    return Characters::first(lines.join(u'\n'), maximumCharacters);
}

ClipboardOCREnricher::ClipboardOCREnricher(
    std::shared_ptr<ClipboardStorage> storage, std::function<void()> enriched, ClipboardTextRecognizing recognizer)
    : m_storage(std::move(storage)), m_enriched(std::move(enriched)), m_recognizer(std::move(recognizer)),
      m_worker([this](const std::stop_token& stop) { work(stop); })
{
}

void ClipboardOCREnricher::enqueue(const QStringList& itemIDs)
{
    const std::lock_guard lock(m_mutex);
    for (const QString& id : itemIDs) {
        if (m_pendingIDs.size() < maximumQueueDepth && !m_pendingIDs.contains(id))
            m_pendingIDs.append(id);
    }
    m_isAwake = true;
    m_awakened.notify_one();
}

void ClipboardOCREnricher::enqueueBackfill() { enqueue({}); }

void ClipboardOCREnricher::work(const std::stop_token& stop)
{
    lowerThreadPriority();
    const auto awakens = [&] {
        std::unique_lock lock(m_mutex);
        return m_awakened.wait(lock, stop, [this] { return std::exchange(m_isAwake, false); });
    };
    while (awakens()) {
        QSet<QString> tried;
        for (auto id = nextItem(tried); id && !stop.stop_requested(); id = nextItem(tried)) {
            tried.insert(*id);
            enrich(*id, stop);
        }
    }
}

// What has been tried stays in the history where that can't be written, and would come up for ever.
std::optional<QString> ClipboardOCREnricher::nextItem(const QSet<QString>& tried)
{
    {
        const std::lock_guard lock(m_mutex);
        if (!m_pendingIDs.isEmpty())
            return m_pendingIDs.takeFirst();
    }
    try {
        for (const StoredClipboardItem& item : m_storage->itemsNeedingOCREnrichment(tried.size() + 1)) {
            if (!tried.contains(item.id))
                return item.id;
        }
    } catch (const std::exception& error) {
        qCWarning(lifecycle, "The copied images can't be listed: %s", error.what());
    }
    return std::nullopt;
}

bool ClipboardOCREnricher::enrich(const QString& itemID, const std::stop_token& stop)
{
    try {
        const auto item = m_storage->item(itemID);
        if (!item || item->contentKind != StoredClipboardContentKind::image)
            return false;
        if (item->enrichmentState == rawValue(ocrComplete) || item->enrichmentState == rawValue(ocrNoText))
            return true;
        m_storage->updateOCREnrichment(itemID, ocrProcessing, std::nullopt);
        const auto payload = m_storage->copyBackPayload(itemID);
        if (!payload)
            return false; // deleted meanwhile
        const auto& image = std::get<ClipboardCopyBackImage>(payload->content).image;
        const QString text = m_recognizer(image.data, stop).trimmed();
        m_storage->updateOCREnrichment(
            itemID, text.isEmpty() ? ocrNoText : ocrComplete, text.isEmpty() ? std::nullopt : std::optional(text));
        m_enriched();
        return true;
    } catch (const std::exception& error) {
        if (stop.stop_requested())
            return false;
        qCWarning(lifecycle, "The text in a copied image can't be read: %s", error.what());
    }
    try {
        m_storage->updateOCREnrichment(itemID, ocrFailed, std::nullopt);
        m_enriched();
    } catch (const std::exception&) { // the log has the reason
    }
    return false;
}
