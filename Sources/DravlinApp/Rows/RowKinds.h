#pragma once

#include "Actions/LauncherContext.h"
#include "Launcher/UnifiedLauncherResult.h"
#include "Rows/LauncherAction.h"
#include "Rows/LauncherRow.h"

// Each kind of row has its overloads in a file of its own. The compiler asks for those that a new kind lacks.
namespace RowKinds {

// For the kinds that can't be marked.
LauncherMarks marks(const auto&, const LauncherServices&) { return {}; }

LauncherMarks marks(const StoredClipboardItem&, const LauncherServices&);
LauncherRow row(const StoredClipboardItem&, LauncherMarks, Date now);
LauncherMenu menu(const StoredClipboardItem&, LauncherMarks);
void perform(LauncherAction, const StoredClipboardItem&, LauncherContext&);

LauncherMarks marks(const ApplicationSearchMatch&, const LauncherServices&);
LauncherRow row(const ApplicationSearchMatch&, LauncherMarks, Date now);
LauncherMenu menu(const ApplicationSearchMatch&, LauncherMarks);
void perform(LauncherAction, const ApplicationSearchMatch&, LauncherContext&);

LauncherMarks marks(const FileSearchMatch&, const LauncherServices&);
LauncherRow row(const FileSearchMatch&, LauncherMarks, Date now);
LauncherMenu menu(const FileSearchMatch&, LauncherMarks);
void perform(LauncherAction, const FileSearchMatch&, LauncherContext&);

LauncherMarks marks(const QuicklinkMatch&, const LauncherServices&);
LauncherRow row(const QuicklinkMatch&, LauncherMarks, Date now);
LauncherMenu menu(const QuicklinkMatch&, LauncherMarks);
void perform(LauncherAction, const QuicklinkMatch&, LauncherContext&);

LauncherMarks marks(const SnippetMatch&, const LauncherServices&);
LauncherRow row(const SnippetMatch&, LauncherMarks, Date now);
LauncherMenu menu(const SnippetMatch&, LauncherMarks);
void perform(LauncherAction, const SnippetMatch&, LauncherContext&);

LauncherMarks marks(const WindowLayoutMatch&, const LauncherServices&);
LauncherRow row(const WindowLayoutMatch&, LauncherMarks, Date now);
LauncherMenu menu(const WindowLayoutMatch&, LauncherMarks);
void perform(LauncherAction, const WindowLayoutMatch&, LauncherContext&);

LauncherMarks marks(const NoteMatch&, const LauncherServices&);
LauncherRow row(const NoteMatch&, LauncherMarks, Date now);
LauncherMenu menu(const NoteMatch&, LauncherMarks);
void perform(LauncherAction, const NoteMatch&, LauncherContext&);

LauncherRow row(const WorkspaceSettingMatch&, LauncherMarks, Date now);
LauncherMenu menu(const WorkspaceSettingMatch&, LauncherMarks);
void perform(LauncherAction, const WorkspaceSettingMatch&, LauncherContext&);

LauncherRow row(const CalculationResult&, LauncherMarks, Date now);
LauncherMenu menu(const CalculationResult&, LauncherMarks);
void perform(LauncherAction, const CalculationResult&, LauncherContext&);

LauncherRow row(const DeveloperUtilityResult&, LauncherMarks, Date now);
LauncherMenu menu(const DeveloperUtilityResult&, LauncherMarks);
void perform(LauncherAction, const DeveloperUtilityResult&, LauncherContext&);

LauncherRow row(const CommandRequest&, LauncherMarks, Date now);
LauncherMenu menu(const CommandRequest&, LauncherMarks);
void perform(LauncherAction, const CommandRequest&, LauncherContext&);

LauncherRow row(const SDKEmittedLauncherItem&, LauncherMarks, Date now);
LauncherMenu menu(const SDKEmittedLauncherItem&, LauncherMarks);
void perform(LauncherAction, const SDKEmittedLauncherItem&, LauncherContext&);

}
