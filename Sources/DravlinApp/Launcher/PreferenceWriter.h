#pragma once

#include "Documents/WorkspaceStore.h"

#include <atomic>

// Changes of the preferences follow each other faster than the disk takes them, as when a slider is dragged, and the
// threads that write them start in any order. This sees to it that the latest one is what stays.
class PreferenceWriter {
public:
    using Change = quint64;

    Change announce() { return ++m_latest; }
    bool isLatest(Change change) const { return change == m_latest; }

    // Leaves out a change that a later one has overtaken. Throws what the store throws.
    void write(Change change, const WorkspacePreferences& preferences, WorkspaceStore& store)
    {
        const std::scoped_lock lock(m_mutex);
        if (isLatest(change))
            store.setPreferences(preferences);
    }

private:
    std::atomic<Change> m_latest = 0;
    std::mutex m_mutex;
};
