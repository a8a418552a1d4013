#pragma once

#include "Documents/WorkspaceStore.h"

#include <atomic>

// Changes of the preferences follow each other faster than the disk takes them, as when a slider is dragged, and the
// threads that write them start in any order. This sees to it that the latest one is what stays.
class PreferenceWriter {
public:
    using Edit = std::function<void(WorkspacePreferences&)>;

    struct Change {
        quint64 number;
        QList<Edit> edits; // also of those before it that aren't known to be saved
    };

    // These are for the main thread.
    Change announce(const Edit& edit)
    {
        m_unsaved.append(edit);
        return {++m_latest, m_unsaved};
    }
    // When it is saved, or can't be. False where a later one has overtaken it, and will tell of both.
    bool settle(const Change& change)
    {
        const bool isLatest = change.number == m_latest;
        if (isLatest)
            m_unsaved.clear();
        return isLatest;
    }
    bool isSettled() const { return m_unsaved.isEmpty(); }

    // Leaves out a change that a later one has overtaken. Throws what the store throws.
    void write(const Change& change, WorkspaceStore& store)
    {
        const std::scoped_lock lock(m_mutex);
        if (change.number != m_latest)
            return;
        store.changePreferences([&](WorkspacePreferences& stored) {
            for (const Edit& edit : change.edits)
                edit(stored);
        });
    }

private:
    QList<Edit> m_unsaved;
    std::atomic<quint64> m_latest = 0;
    std::mutex m_mutex;
};
