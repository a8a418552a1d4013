#pragma once

#include "Documents/ProductivityImport.h"
#include "Launcher/UnifiedLauncherModel.h"
#include "Workspace/DravlinUserDataArchivePayload.h"

// The user's data on their way into a file and back. Each works in the background, to its end, and sets no status. Its
// answer is ready: get() gives the result or throws the error of the archive or the store. An import has brought the
// model's preferences and rows up to date before it answers.
namespace ArchiveOperations {

template <typename Result>
using Answer = std::function<void(std::shared_future<Result>)>;

// Unless all three stores are there, these fail with importFailed.
void exportUserData(UnifiedLauncherModel& model, const QString& path, const Answer<void>& answer);
void previewUserDataImport(
    UnifiedLauncherModel& model, const QString& path, const Answer<DravlinUserDataImportPreview>& answer);
void importUserDataReplacingCurrent(
    UnifiedLauncherModel& model, const QString& path, const Answer<DravlinUserDataImportPreview>& answer);

// Without the store, these fail with corruptDocument.
void exportProductivity(UnifiedLauncherModel& model, const QString& path, const Answer<void>& answer);
void previewProductivityImport(UnifiedLauncherModel& model, const QString& path, ProductivityImportStrategy strategy,
    const Answer<ProductivityImportReport>& answer);
void importProductivity(UnifiedLauncherModel& model, const QString& path, ProductivityImportStrategy strategy,
    const Answer<ProductivityImportReport>& answer);

}
