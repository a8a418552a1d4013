#include "Catalogs/ExtensionHealth.h"

#include "Text/Characters.h"

namespace {

constexpr qint64 failuresForQuarantine = 3;
constexpr std::chrono::seconds quarantineTime{900};
constexpr qsizetype maximumReasonLength = 160;
constexpr qsizetype maximumRecords = 128;
constexpr qint64 maximumFileBytes = 512 * 1024;

}

ExtensionHealth::ExtensionHealth(const QString& path) : m_file(path, maximumFileBytes) { }

std::optional<Date> ExtensionHealth::quarantineEnd(const QString& extensionID, Date now)
{
    const ExtensionHealthRecord record = records().value(extensionID);
    return record.isQuarantined(now) ? record.quarantinedUntil : std::nullopt;
}

bool ExtensionHealth::recordSuccess(const QString& extensionID)
{
    // Nearly every run ends here, and its output shouldn't wait for the disk to be told the same again.
    auto& all = records();
    if (const auto known = all.constFind(extensionID); known != all.cend() && *known == ExtensionHealthRecord())
        return false;
    all.insert(extensionID, {});
    write();
    return true;
}

bool ExtensionHealth::recordFailure(const QString& extensionID, const QString& reason, Date now)
{
    auto& all = records();
    const ExtensionHealthRecord before = all.value(extensionID);
    if (before.isQuarantined(now))
        return true;
    // The file may say anything.
    const qint64 failures = std::min(before.consecutiveFailures, std::numeric_limits<qint64>::max() - 1) + 1;
    const auto end = failures >= failuresForQuarantine ? std::optional(now + quarantineTime) : std::nullopt;
    all.insert(extensionID, {failures, end, Characters::first(reason, maximumReasonLength)});
    trim(extensionID, now);
    write();
    return end.has_value();
}

void ExtensionHealth::clearQuarantine()
{
    std::ranges::fill(records(), ExtensionHealthRecord());
    write();
}

bool ExtensionHealth::clearQuarantine(const QString& extensionID)
{
    auto& all = records();
    const auto known = all.find(extensionID);
    if (known == all.end())
        return false;
    *known = {};
    write();
    return true;
}

QMap<QString, ExtensionHealthRecord>& ExtensionHealth::records()
{
    m_file.update(m_document);
    return m_document.records;
}

// Those that tell nothing go first. Without the newest record, or one of a quarantine, an extension that keeps failing
// would never be stopped.
void ExtensionHealth::trim(const QString& keptID, Date now)
{
    auto& all = m_document.records;
    const auto removeWhileTooMany = [&](auto isSpare) {
        for (auto record = all.begin(); record != all.end() && all.size() > maximumRecords;) {
            const bool goes = record.key() != keptID && !record->isQuarantined(now) && isSpare(*record);
            record = goes ? all.erase(record) : std::next(record);
        }
    };
    removeWhileTooMany([](const ExtensionHealthRecord& record) { return record.consecutiveFailures == 0; });
    removeWhileTooMany([](const ExtensionHealthRecord&) { return true; });
}

void ExtensionHealth::write()
{
    try {
        m_file.write(Json::encode(m_document));
    } catch (const AnyError& error) {
        qWarning("The health of extensions was not saved: %s", error.what());
    }
}
