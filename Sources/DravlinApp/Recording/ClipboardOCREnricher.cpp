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

ClipboardOCREnricher::ClipboardOCREnricher(std::shared_ptr<ClipboardStorage> storage, std::function<void()> enriched,
    ClipboardTextRecognizing recognizer, std::chrono::milliseconds shortestRest)
    : m_storage(std::move(storage)), m_enriched(std::move(enriched)), m_recognizer(std::move(recognizer)),
      m_shortestRest(shortestRest), m_worker([this](const std::stop_token& stop) { work(stop); })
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
    constexpr int shareOfTime = 10; // one in so many, for what nobody waits for
    lowerThreadPriority();
    QSet<QString> triedAnew;
    std::chrono::milliseconds rest = m_shortestRest;
    while (!stop.stop_requested()) {
        const auto old = firstOf(&ClipboardStorage::itemsReadByEarlierVersions, triedAnew);
        if (awakens(old ? std::optional(rest) : std::nullopt, stop)) {
            readWhatIsNew(stop);
        } else if (old && !stop.stop_requested()) {
            const auto start = std::chrono::steady_clock::now();
            if (!enrich(*old, stop))
                triedAnew.insert(*old);
            const auto taken = std::chrono::ceil<std::chrono::milliseconds>(std::chrono::steady_clock::now() - start);
            rest = std::max(m_shortestRest, (shareOfTime - 1) * taken);
        }
    }
}

// Whether there is news, within this time where there is one.
bool ClipboardOCREnricher::awakens(std::optional<std::chrono::milliseconds> within, const std::stop_token& stop)
{
    std::unique_lock lock(m_mutex);
    const auto hasNews = [this] { return std::exchange(m_isAwake, false); };
    return within ? m_awakened.wait_for(lock, stop, *within, hasNews) : m_awakened.wait(lock, stop, hasNews);
}

void ClipboardOCREnricher::readWhatIsNew(const std::stop_token& stop)
{
    QSet<QString> tried;
    for (auto id = nextItem(tried); id && !stop.stop_requested(); id = nextItem(tried)) {
        tried.insert(*id);
        enrich(*id, stop);
    }
}

std::optional<QString> ClipboardOCREnricher::nextItem(const QSet<QString>& tried)
{
    {
        const std::lock_guard lock(m_mutex);
        if (!m_pendingIDs.isEmpty())
            return m_pendingIDs.takeFirst();
    }
    return firstOf(&ClipboardStorage::itemsNeedingOCREnrichment, tried);
}

// What has been tried stays in the history where that can't be written, and would come up for ever.
std::optional<QString> ClipboardOCREnricher::firstOf(Images images, const QSet<QString>& tried) const
{
    try {
        for (const StoredClipboardItem& item : (*m_storage.*images)(tried.size() + 1)) {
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
    std::optional<QString> formerText; // stays until there is a better one
    try {
        const auto item = m_storage->item(itemID);
        if (!item || item->contentKind != StoredClipboardContentKind::image)
            return false;
        if (item->enrichmentState == rawValue(ocrComplete) || item->enrichmentState == rawValue(ocrNoText))
            return true;
        formerText = item->searchableOCRText;
        m_storage->updateOCREnrichment(itemID, ocrProcessing, formerText);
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
        m_storage->updateOCREnrichment(itemID, ocrFailed, formerText);
        m_enriched();
    } catch (const std::exception&) { // the log has the reason
    }
    return false;
}
