#pragma once

#include "Commands/CommandDescriptor.h"

// The families of launcher results; `all` restricts nothing.
enum class LauncherQueryScope {
    all,
    clipboard,
    applications,
    files,
    commands,
    quicklinks,
    snippets,
    calculator,
    system,
    utilities,
    windows,
    notes,
    settings,
    extensions,
    ai,
    workflows,
    calendar,
    contacts
};

// What the launcher was asked for: the family of results, and the text to look for in it.
struct LauncherQueryRoute {
    LauncherQueryRoute(const QString& typed, const QString& search, LauncherQueryScope family,
        const std::optional<CommandID>& command = std::nullopt);

    bool includes(LauncherQueryScope family) const;
    bool operator==(const LauncherQueryRoute&) const = default;

    QString rawValue; // exactly as typed
    QString searchText; // without the scope prefix, case kept
    QString normalizedSearchText;
    LauncherQueryScope scope;
    std::optional<CommandID> directCommandID; // the one command that the prefix names
};

namespace LauncherQueryRouter {

LauncherQueryRoute route(const QString& typed);

}
