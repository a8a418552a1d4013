#include "Launcher/ArchiveOperations.h"

#include "Archives/DravlinUserDataArchiveCoordinator.h"
#include "Documents/ProductivityStore.h"
#include "Documents/WorkspaceStore.h"

using ArchiveOperations::Answer;

namespace {

template <typename Service, typename Failure, typename Work, typename Result>
void runOn(UnifiedLauncherModel& model, const std::shared_ptr<Service>& service, Failure ifAbsent, Work work,
    const Answer<Result>& answer)
{
    const auto run = [=](std::stop_token) {
        if (!service)
            throw Error(ifAbsent);
        return work(*service);
    };
    Background::run(&model, Background::Kind::longWait, run, answer).letFinish();
}

void withUserData(UnifiedLauncherModel& model, auto work, const auto& answer)
{
    runOn(model, model.services().userDataArchiveCoordinator, DravlinUserDataArchiveError::importFailed, work, answer);
}

void withProductivity(UnifiedLauncherModel& model, auto work, const auto& answer)
{
    runOn(model, model.services().productivityStore, ProductivityStoreError::corruptDocument, work, answer);
}

template <typename Result>
Answer<Result> afterAdopting(const std::function<void()>& adopt, const Answer<Result>& answer)
{
    return [=](std::shared_future<Result> imported) {
        try {
            imported.get();
        } catch (const std::exception&) {
            return answer(imported);
        }
        adopt();
        answer(imported);
    };
}

}

void ArchiveOperations::exportUserData(UnifiedLauncherModel& model, const QString& path, const Answer<void>& answer)
{
    const auto work = [path](auto& coordinator) { coordinator.exportArchive(path); };
    withUserData(model, work, answer);
}

void ArchiveOperations::previewUserDataImport(
    UnifiedLauncherModel& model, const QString& path, const Answer<DravlinUserDataImportPreview>& answer)
{
    const auto work = [path](auto& coordinator) { return coordinator.previewImport(path); };
    withUserData(model, work, answer);
}

void ArchiveOperations::importUserDataReplacingCurrent(
    UnifiedLauncherModel& model, const QString& path, const Answer<DravlinUserDataImportPreview>& answer)
{
    const auto work = [path](auto& coordinator) { return coordinator.importReplacingCurrentData(path); };
    const auto adopt = [&model] {
        model.setWorkspacePreferences(model.services().workspaceStore->snapshot().preferences);
        model.refresh();
    };
    withUserData(model, work, afterAdopting(adopt, answer));
}

void ArchiveOperations::exportProductivity(UnifiedLauncherModel& model, const QString& path, const Answer<void>& answer)
{
    const auto work = [path](auto& store) { store.exportArchive(path); };
    withProductivity(model, work, answer);
}

void ArchiveOperations::previewProductivityImport(UnifiedLauncherModel& model, const QString& path,
    ProductivityImportStrategy strategy, const Answer<ProductivityImportReport>& answer)
{
    const auto work = [path, strategy](auto& store) { return store.previewImport(path, strategy); };
    withProductivity(model, work, answer);
}

void ArchiveOperations::importProductivity(UnifiedLauncherModel& model, const QString& path,
    ProductivityImportStrategy strategy, const Answer<ProductivityImportReport>& answer)
{
    const auto work = [path, strategy](auto& store) { return store.importArchive(path, strategy); };
    withProductivity(model, work, afterAdopting([&model] { model.refresh(); }, answer));
}
