#pragma once

#include "Commands/SearchProvider.h"

#include <QHash>

#include <mutex>

// Commands by their identifier, to be looked up, listed and searched from any thread.
class CommandRegistry {
public:
    explicit CommandRegistry(const QList<CommandDescriptor>& commands = {});

    // Replaces the command with the same identifier.
    void registerCommand(const CommandDescriptor& command);
    void unregister(const CommandID& id);

    std::optional<CommandDescriptor> descriptor(const CommandID& id) const;
    // In the order of their titles.
    QList<CommandDescriptor> allDescriptors() const;
    // The best first, and at least one if any matches.
    QList<SearchResult> search(const SearchQuery& query, int limit) const;

private:
    mutable std::mutex m_mutex;
    QHash<CommandID, CommandDescriptor> m_commands;
};
