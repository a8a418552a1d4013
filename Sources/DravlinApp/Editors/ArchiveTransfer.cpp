#include "Editors/ArchiveTransfer.h"

#include "Archives/DravlinUserDataArchiveCodec.h"
#include "Base/Reason.h"
#include "Documents/ProductivityStore.h"
#include "Editors/ArchiveUI.h"
#include "Launcher/ArchiveOperations.h"
#include "Launcher/Unavailable.h"

using namespace Qt::StringLiterals;

namespace {

ArchiveOperations::Answer<void> tellOfExport(
    const ArchiveTransfer& transfer, const QString& success, const QString& failure)
{
    return [=](std::shared_future<void> exported) {
        try {
            exported.get();
            transfer.say(success);
        } catch (const std::exception& error) {
            qWarning("Nothing was exported: %s", error.what());
            transfer.say(withReason(failure, error));
        }
    };
}

// Goes on with what a step of an import gave, or says why the archive is rejected.
template <typename Failure, typename Next>
auto unlessRejected(const ArchiveTransfer& transfer, Failure invalidChecksum, const QString& otherwise, Next next)
{
    return [=](auto step) {
        try {
            next(step.get());
        } catch (const std::exception& error) {
            qWarning("Nothing was imported: %s", error.what());
            const auto* const own = dynamic_cast<const Error<Failure>*>(&error);
            transfer.say(own && own->kind == invalidChecksum ? u"Import rejected: archive checksum is invalid."_s
                                                             : withReason(otherwise, error));
        }
    };
}

auto unlessUserDataRejected(const ArchiveTransfer& transfer, auto next)
{
    return unlessRejected(transfer, DravlinUserDataArchiveError::invalidChecksum,
        u"Import rejected: archive is invalid, unsupported, or could not be restored safely."_s, next);
}

auto unlessProductivityRejected(const ArchiveTransfer& transfer, auto next)
{
    return unlessRejected(transfer, ProductivityStoreError::invalidArchiveChecksum,
        u"Import rejected: archive is invalid or unsupported."_s, next);
}

void replaceUserData(const ArchiveTransfer& transfer, const QString& path)
{
    const auto tell = [transfer](const DravlinUserDataImportPreview& restored) {
        transfer.say(u"Imported %1 notes, %2 Quicklinks, %3 Snippets, and %4 layouts"_s.arg(restored.noteCount)
                         .arg(restored.quicklinkCount)
                         .arg(restored.snippetCount)
                         .arg(restored.windowLayoutCount));
    };
    ArchiveOperations::importUserDataReplacingCurrent(transfer.model, path, unlessUserDataRejected(transfer, tell));
}

void takeInProductivity(const ArchiveTransfer& transfer, const QString& path, ProductivityImportStrategy strategy)
{
    const auto tell = [transfer](const ProductivityImportReport& report) {
        transfer.say(u"Imported %1 productivity items"_s.arg(
            report.quicklinksAdded + report.quicklinksUpdated + report.snippetsAdded + report.snippetsUpdated));
    };
    ArchiveOperations::importProductivity(transfer.model, path, strategy, unlessProductivityRejected(transfer, tell));
}

}

void ArchiveTransfer::exportUserData() const
{
    if (!model.services().userDataArchiveCoordinator)
        return say(u"User-data export is unavailable."_s);
    UserDataArchiveUI::chooseExportURL(&owner, [*this](const QString& path) {
        ArchiveOperations::exportUserData(
            model, path, tellOfExport(*this, u"Dravlin user data exported"_s, u"User-data export failed."_s));
    });
}

void ArchiveTransfer::importUserData() const
{
    if (!model.services().userDataArchiveCoordinator)
        return say(u"User-data import is unavailable."_s);
    UserDataArchiveUI::chooseImportURL(&owner, [*this](const QString& path) {
        const auto ask = [*this, path](const DravlinUserDataImportPreview& preview) {
            UserDataArchiveUI::confirmReplacement(&owner, preview, std::bind_front(replaceUserData, *this, path));
        };
        ArchiveOperations::previewUserDataImport(model, path, unlessUserDataRejected(*this, ask));
    });
}

void ArchiveTransfer::exportProductivity() const
{
    if (!model.services().productivityStore)
        return say(Unavailable::productivity);
    ProductivityArchiveUI::chooseExportURL(&owner, [*this](const QString& path) {
        ArchiveOperations::exportProductivity(
            model, path, tellOfExport(*this, u"Productivity archive exported"_s, u"Export failed."_s));
    });
}

void ArchiveTransfer::importProductivity() const
{
    if (!model.services().productivityStore)
        return say(Unavailable::productivity);
    ProductivityArchiveUI::chooseImportURL(&owner, [*this](const QString& path) {
        const auto ask = [*this, path](const ProductivityImportReport& report) {
            ProductivityArchiveUI::chooseStrategy(&owner, report, std::bind_front(takeInProductivity, *this, path));
        };
        ArchiveOperations::previewProductivityImport(
            model, path, ProductivityImportStrategy::mergeKeepExisting, unlessProductivityRejected(*this, ask));
    });
}
