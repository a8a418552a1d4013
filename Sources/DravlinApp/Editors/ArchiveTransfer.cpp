#include "Editors/ArchiveTransfer.h"

#include "Archives/DravlinUserDataArchiveCoordinator.h"
#include "Base/Reason.h"
#include "Documents/ProductivityStore.h"
#include "Documents/WorkspaceStore.h"
#include "Editors/ArchiveUI.h"
#include "Launcher/PreferenceChanges.h"
#include "Launcher/Unavailable.h"

using namespace Qt::StringLiterals;

namespace {

using Explanation = std::function<QString(const std::exception&)>;

// Does a step in the background, to its end. Then goes on with what it gave, or says why it failed.
template <typename Step, typename Next>
void run(const ArchiveTransfer& transfer, Step step, const Explanation& explain, Next next)
{
    const auto work = [step](std::stop_token) { return step(); };
    const auto goOn = [=](std::future<std::invoke_result_t<Step>> result) {
        try {
            next(result.get());
        } catch (const std::exception& error) {
            qWarning("An export or import failed: %s", error.what());
            transfer.say(explain(error));
        }
    };
    Background::run(&transfer.model, Background::Kind::longWait, work, goOn).letFinish();
}

void exportTo(const ArchiveTransfer& transfer, const QString& path, const auto& source, const QString& success,
    const QString& failure)
{
    const auto write = [=] {
        source->exportArchive(path);
        return success;
    };
    run(transfer, write, std::bind_front(withReason, failure), transfer.say);
}

template <typename Failure>
QString rejection(Failure invalidChecksum, const QString& otherwise, const std::exception& error)
{
    const auto* const own = dynamic_cast<const Error<Failure>*>(&error);
    return own && own->kind == invalidChecksum ? u"Import rejected: archive checksum is invalid."_s
                                               : withReason(otherwise, error);
}

QString userDataRejection(const std::exception& error)
{
    return rejection(DravlinUserDataArchiveError::invalidChecksum,
        u"Import rejected: archive is invalid, unsupported, or could not be restored safely."_s, error);
}

QString productivityRejection(const std::exception& error)
{
    return rejection(ProductivityStoreError::invalidArchiveChecksum,
        u"Import rejected: archive is invalid or unsupported."_s, error);
}

void replaceUserData(const ArchiveTransfer& transfer, const QString& path)
{
    const auto replace = [path, coordinator = transfer.model.services().userDataArchiveCoordinator] {
        return coordinator->importReplacingCurrentData(path);
    };
    const auto tell = [transfer](const DravlinUserDataImportPreview& restored) {
        UnifiedLauncherModel& model = transfer.model;
        followStoredPreferences(model);
        model.refresh();
        transfer.say(u"Imported %1 notes, %2 Quicklinks, %3 Snippets, and %4 layouts"_s.arg(restored.noteCount)
                         .arg(restored.quicklinkCount)
                         .arg(restored.snippetCount)
                         .arg(restored.windowLayoutCount));
    };
    run(transfer, replace, userDataRejection, tell);
}

void takeInProductivity(const ArchiveTransfer& transfer, const QString& path, ProductivityImportStrategy strategy)
{
    const auto takeIn = [path, strategy, store = transfer.model.services().productivityStore] {
        return store->importArchive(path, strategy);
    };
    const auto tell = [transfer](const ProductivityImportReport& report) {
        transfer.model.refresh();
        transfer.say(u"Imported %1 productivity items"_s.arg(
            report.quicklinksAdded + report.quicklinksUpdated + report.snippetsAdded + report.snippetsUpdated));
    };
    run(transfer, takeIn, productivityRejection, tell);
}

}

void ArchiveTransfer::exportUserData() const
{
    const auto coordinator = model.services().userDataArchiveCoordinator;
    if (!coordinator)
        return say(u"User-data export is unavailable."_s);
    UserDataArchiveUI::chooseExportURL(&owner, [*this, coordinator](const QString& path) {
        exportTo(*this, path, coordinator, u"Dravlin user data exported"_s, u"User-data export failed."_s);
    });
}

void ArchiveTransfer::importUserData() const
{
    const auto coordinator = model.services().userDataArchiveCoordinator;
    if (!coordinator)
        return say(u"User-data import is unavailable."_s);
    UserDataArchiveUI::chooseImportURL(&owner, [*this, coordinator](const QString& path) {
        const auto ask = [*this, path](const DravlinUserDataImportPreview& preview) {
            UserDataArchiveUI::confirmReplacement(&owner, preview, std::bind_front(replaceUserData, *this, path));
        };
        run(
            *this, [=] { return coordinator->previewImport(path); }, userDataRejection, ask);
    });
}

void ArchiveTransfer::exportProductivity() const
{
    const auto store = model.services().productivityStore;
    if (!store)
        return say(Unavailable::productivity);
    ProductivityArchiveUI::chooseExportURL(&owner, [*this, store](const QString& path) {
        exportTo(*this, path, store, u"Productivity archive exported"_s, u"Export failed."_s);
    });
}

void ArchiveTransfer::importProductivity() const
{
    const auto store = model.services().productivityStore;
    if (!store)
        return say(Unavailable::productivity);
    ProductivityArchiveUI::chooseImportURL(&owner, [*this, store](const QString& path) {
        const auto preview = [=] { return store->previewImport(path, ProductivityImportStrategy::mergeKeepExisting); };
        const auto ask = [*this, path](const ProductivityImportReport& report) {
            ProductivityArchiveUI::chooseStrategy(&owner, report, std::bind_front(takeInProductivity, *this, path));
        };
        run(*this, preview, productivityRejection, ask);
    });
}
