#pragma once

#include "Catalogs/ExtensionHealth.h"
#include "Commands/CommandDescriptor.h"

#include <mutex>

template <typename Command>
const Command* commandWithID(const QList<Command>& commands, const CommandID& id)
{
    const auto found = std::ranges::find_if(commands, [&](const auto& command) { return command.descriptor.id == id; });
    return found == commands.end() ? nullptr : &*found;
}

// What the catalogs of script and of JavaScript extensions have in common: what the last look at the disk found, and
// the health of it. The calls block, and these here never throw.
template <typename Snapshot>
class QuarantiningCatalog {
public:
    using Command = typename decltype(Snapshot::commands)::value_type;

    virtual ~QuarantiningCatalog() = default;

    // Looks at the disk the first time, after a change of health, and when a quarantine has run out.
    Snapshot snapshot(Date now = currentDate())
    {
        const std::lock_guard lock(m_mutex);
        return m_isCurrent && now < m_firstQuarantineEnd ? m_snapshot : look(now);
    }

    Snapshot reload(Date now = currentDate())
    {
        const std::lock_guard lock(m_mutex);
        return look(now);
    }

    // Still knows those of an extension that was quarantined since the last look.
    std::optional<Command> command(const CommandID& id, Date now = currentDate())
    {
        const std::lock_guard lock(m_mutex);
        if (m_snapshot.commands.isEmpty() || now >= m_firstQuarantineEnd)
            look(now);
        const Command* const found = commandWithID(m_snapshot.commands, id);
        return found ? std::optional(*found) : std::nullopt;
    }

    bool isQuarantined(const QString& extensionID, Date now = currentDate())
    {
        const std::lock_guard lock(m_mutex);
        return m_health.quarantineEnd(extensionID, now).has_value();
    }

    void recordSuccess(const QString& extensionID)
    {
        const std::lock_guard lock(m_mutex);
        // Most change nothing, and the next keystroke shouldn't wait for the disk.
        m_isCurrent = !m_health.recordSuccess(extensionID) && m_isCurrent;
    }

    bool recordFailure(const QString& extensionID, const QString& reason, Date now = currentDate())
    {
        const std::lock_guard lock(m_mutex);
        m_isCurrent = false;
        return m_health.recordFailure(extensionID, reason, now);
    }

    void clearQuarantine()
    {
        const std::lock_guard lock(m_mutex);
        m_isCurrent = false;
        m_health.clearQuarantine();
    }

protected:
    explicit QuarantiningCatalog(const QString& healthPath) : m_health(healthPath) { }

    // These are called with the lock held.
    virtual Snapshot discover(Date now) = 0;

    const Snapshot& look(Date now)
    {
        m_firstQuarantineEnd = Date::max();
        m_snapshot = discover(now);
        m_isCurrent = true;
        return m_snapshot;
    }

    // For discover(), which leaves the extension's commands out. There is another look when they may come back.
    bool isLeftOut(const QString& extensionID, Date now)
    {
        const auto end = m_health.quarantineEnd(extensionID, now);
        m_firstQuarantineEnd = std::min(m_firstQuarantineEnd, end.value_or(Date::max()));
        return end.has_value();
    }

    std::mutex m_mutex;
    ExtensionHealth m_health;

private:
    Snapshot m_snapshot;
    bool m_isCurrent = false;
    Date m_firstQuarantineEnd = Date::max(); // of those that the snapshot leaves out
};
