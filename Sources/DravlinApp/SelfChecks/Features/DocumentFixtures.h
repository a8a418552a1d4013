#pragma once

#include "Archives/DravlinUserDataArchiveCoordinator.h"
#include "Documents/ProductivityStore.h"
#include "Documents/WindowLayoutStore.h"
#include "Documents/WorkspaceStore.h"

// What the self-checks of the documents have in place of the user's own.

// The three stores, each in a folder below this one.
struct FixtureStores {
    explicit FixtureStores(const QString& folder);

    const WorkspaceStorePaths workspacePaths;
    const std::shared_ptr<WorkspaceStore> workspace;
    const std::shared_ptr<ProductivityStore> productivity;
    const std::shared_ptr<WindowLayoutStore> windowLayouts;
    DravlinUserDataArchiveCoordinator archives;
};

// Records of this moment; none is a favorite.
LocalNote fixtureNote(const QString& id, const QString& title, const QString& body, const QStringList& tags);
Quicklink fixtureQuicklink(const QString& id, const QString& title, const QString& pathAndQuery,
    const QStringList& aliases = {}, const QStringList& tags = {});
Snippet fixtureSnippet(const QString& id, const QString& name, const QString& keyword, const QString& content,
    const QStringList& aliases = {}, const QStringList& tags = {});
SavedWindowLayout fixtureLayout(const QString& id, const QString& name, const NormalizedWindowRect& rect);

// Copies an archive, but gives another title to the first record of the list that the keys lead to. False where there
// is no such record.
[[nodiscard]] bool writeTamperedCopy(const QString& archive, const QStringList& keys, const QString& copy);
