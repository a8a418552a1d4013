#include "SelfChecks/Modes.h"

#include "Clipboard/ClipboardFingerprinter.h"
#include "Recording/ClipboardRecorder.h"
#include "SelfChecks/Clipboard/ClipboardFixtures.h"
#include "System/ProcessResources.h"
#include "System/UnusedMemory.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

enum class ClipboardSoakAcceptanceError {
    invalidSeconds,
    copyLost, // carries its number
    memoryGrowth, // in bytes
    threadGrowth,
    descriptorGrowth,
    historyDamaged
};
using enum ClipboardSoakAcceptanceError;

constexpr auto pollInterval = ClipboardMonitorConfiguration::minimumPollInterval;

// Room for what comes and goes by itself, such as one more reader of the database or a save that is just ending. What
// is lost with each copy outgrows it within seconds.
constexpr ProcessResources allowedGrowth{.memoryBytes = 4 << 20, .threadCount = 2, .descriptorCount = 6};

ProcessResources heldResources()
{
    giveBackUnusedMemory();
    return ProcessResources::current();
}

// The recorder as the launcher runs it, with a user who never tires of copying.
class Soak {
public:
    Soak()
    {
        for (int warmUp = 0; warmUp < 6; ++warmUp)
            copyAndAwait();
        m_atStart = heldResources();
    }

    // Too fast for each to be seen: they overtake the captures that are under way.
    void copyWithoutPause(std::chrono::milliseconds duration)
    {
        const auto end = ContinuousClock::now() + duration;
        while (ContinuousClock::now() < end)
            m_pasteboard->write(FixtureCopy::text(u"Overtaken %1"_s.arg(m_pasteboard->changeCount())).representations);
    }

    void copyAndAwait()
    {
        const FixtureCopy copy = nextCopy();
        const QString fingerprint = ClipboardFingerprinter::fingerprint(copy.content).value;
        m_pasteboard->write(copy.representations);
        const auto isNewest = [&] {
            const auto newest = m_history.storage->search({.limit = 1});
            return !newest.isEmpty() && newest.first().contentHash == fingerprint;
        };
        require(waitUntil(isNewest, 5s), copyLost, {m_copyCount});
        // A growing history would rightly fill the database's caches, and at last the disk.
        m_history.storage->applyRetention({.maxItemCount = 8}, currentDate());
    }

    ProcessResources checkedGrowth() const
    {
        const ProcessResources now = heldResources();
        const ProcessResources growth{now.memoryBytes - m_atStart.memoryBytes, now.threadCount - m_atStart.threadCount,
            now.descriptorCount - m_atStart.descriptorCount};
        require(growth.memoryBytes <= allowedGrowth.memoryBytes, memoryGrowth, {growth.memoryBytes});
        require(growth.threadCount <= allowedGrowth.threadCount, threadGrowth, {growth.threadCount});
        require(growth.descriptorCount <= allowedGrowth.descriptorCount, descriptorGrowth, {growth.descriptorCount});
        return growth;
    }

    QString findings() const
    {
        const ProcessResources growth = checkedGrowth();
        ClipboardStorage& storage = *m_history.storage;
        require(storage.health().isHealthy() && areAttachmentsIntact(storage)
                && storage.cleanupOrphanFiles().removedPaths.isEmpty(),
            historyDamaged);
        return u"%1 copies awaited, none lost; grown by %2 KiB, %3 threads, %4 descriptors."_s.arg(m_copyCount)
            .arg(growth.memoryBytes / 1024)
            .arg(growth.threadCount)
            .arg(growth.descriptorCount);
    }

private:
    FixtureCopy nextCopy()
    {
        switch (++m_copyCount % 3) {
        case 0:
            return FixtureCopy::longText(m_copyCount);
        case 1:
            return FixtureCopy::formattedText(u"Copy %1"_s.arg(m_copyCount));
        default: // a megabyte, so that keeping them shows soon
            return FixtureCopy::image(m_copyCount, 512);
        }
    }

    const FixtureHistory m_history{u"soak"_s};
    const PrivateSuite m_suite = newPolicySuite();
    const std::shared_ptr<Pasteboard> m_pasteboard = newPrivatePasteboard();
    const ClipboardRecorder m_recorder{m_history.storage, m_pasteboard,
        {{.pollInterval = pollInterval, .bufferCapacity = 2},
            std::make_shared<UserDefaultsClipboardExclusionStore>(m_suite.name()), fixtureApplication()}};
    int m_copyCount = 0;
    ProcessResources m_atStart;
};

QString runFor(const QString& secondsText)
{
    const auto seconds = Numbers::parse<int>(secondsText.toUtf8());
    require(seconds > 0, invalidSeconds, {secondsText});
    Soak soak;
    const auto end = ContinuousClock::now() + std::chrono::seconds(*seconds);
    while (ContinuousClock::now() < end) {
        soak.copyAndAwait();
        soak.checkedGrowth();
    }
    return u"%1 s; %2"_s.arg(*seconds).arg(soak.findings());
}

QString runBursts()
{
    constexpr int burstCount = 15;
    Soak soak;
    for (int burst = 0; burst < burstCount; ++burst) {
        soak.copyWithoutPause(pollInterval);
        soak.copyAndAwait();
    }
    return u"%1 bursts; %2"_s.arg(burstCount).arg(soak.findings());
}

}

// For as many seconds as follow the flag, one copy after the other: each must reach the history.
const SelfCheckMode clipboardSoakAcceptance{"Clipboard soak"_L1, runFor};
// Floods of copies: the last of each must reach the history.
const SelfCheckMode clipboardBurstSoakAcceptance{"Clipboard burst soak"_L1, runBursts};
