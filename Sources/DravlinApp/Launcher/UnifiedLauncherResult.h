#pragma once

#include "Calculator/CalculationResult.h"
#include "Calculator/DeveloperUtilityEngine.h"
#include "ClipboardRecords/StoredClipboardItem.h"
#include "FileSearch/FileSearchMatch.h"
#include "Launcher/CommandRequest.h"
#include "Launcher/SDKEmittedLauncherItem.h"
#include "Productivity/ProductivitySearchIndex.h"
#include "Search/ApplicationCatalog.h"
#include "Windows/WindowLayoutSearchIndex.h"
#include "Workspace/WorkspaceSearchIndex.h"

#include <variant>

// One row of the launcher: what was found, and how far up it belongs.
struct UnifiedLauncherResult {
    std::variant<StoredClipboardItem, ApplicationSearchMatch, FileSearchMatch, QuicklinkMatch, SnippetMatch,
        WindowLayoutMatch, NoteMatch, WorkspaceSettingMatch, CalculationResult, DeveloperUtilityResult, CommandRequest,
        SDKEmittedLauncherItem>
        found;
    int score = 0;
    bool isHabit = false; // for applications and files, which don't know that they are pinned or used daily

    // The same for the same thing in every list: "command:launcher.quit". The selection follows it.
    QString id() const;

    template <typename Kind>
    const Kind* as() const
    {
        return std::get_if<Kind>(&found);
    }
    bool operator==(const UnifiedLauncherResult&) const = default;
};

// The rows of one run, in its order: as many as the launcher takes.
QList<UnifiedLauncherResult> sdkLauncherResults(
    const QList<ExtensionSDKResultV1>& results, const CommandID& sourceCommandID);
