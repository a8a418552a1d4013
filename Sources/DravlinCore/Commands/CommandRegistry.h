#pragma once

#include "Commands/SearchProvider.h"

#include <mutex>

// Commands by their identifier, to be looked up and listed from any thread, such as the launcher's own.
class CommandRegistry {
public:
    explicit CommandRegistry(const QList<CommandDescriptor>& commands = {});

    // Replaces the command with the same identifier.
    void registerCommand(const CommandDescriptor& command);
    void unregister(const CommandID& id);

    std::optional<CommandDescriptor> descriptor(const CommandID& id) const;
    QList<CommandDescriptor> inOrder() const; // of their registration
    // In the order of their titles.
    QList<CommandDescriptor> allDescriptors() const;
    // The best first, and at least one if any matches. The launcher scores its commands with LauncherCommandMatcher.h.
    QList<SearchResult> search(const SearchQuery& query, int limit) const;

private:
    mutable std::mutex m_mutex;
    QList<CommandDescriptor> m_commands;
};
