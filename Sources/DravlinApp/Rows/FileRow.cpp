#include "Rows/RowKinds.h"

#include "Actions/Delivery.h"
#include "Actions/Opening.h"
#include "Applications/DesktopFiles.h"
#include "Applications/Launch.h"
#include "Base/PathBytes.h"
#include "FileSearch/FileUsageStore.h"
#include "Rows/Marks.h"
#include "Rows/RelativeDate.h"

using namespace Qt::StringLiterals;

namespace {

void openFile(LauncherContext& launcher, const FileSearchMatch& match, void (*open)(const QString& path),
    const QString& notOpened)
{
    const DiscoveredFileItem& item = match.item;
    const auto work = [open, path = item.path, usage = launcher.services().fileUsage] {
        open(path);
        usage->recordOpen(path, currentDate());
    };
    openElsewhere(launcher, {UnifiedLauncherResult{match}.id(), work, notOpened.arg(item.name)});
}

void recordPaste(LauncherContext& launcher, const QString& path)
{
    const auto record = [path, usage = launcher.services().fileUsage](
                            std::stop_token) { usage->recordOpen(path, currentDate()); };
    Background::run(&launcher.model(), Background::Kind::longWait, record).letFinish();
}

Address addressOf(const QString& path)
{
    const QByteArray encoded = bytesOfPath(path).toPercentEncoding("/!$&'()*+,;=:@");
    return Address::parse("file://"_L1 + QString::fromLatin1(encoded)).value();
}

void pasteFileIntoPreviousApp(LauncherContext& launcher, const QString& path)
{
    pasteIntoPreviousWindow(launcher,
        Delivery::of(ClipboardCopyBackFileURL{addressOf(path)}, u"Could not prepare the file for paste."_s,
            CopyAfterwards::asBefore, whereToPaste(launcher).value_or(ApplicationWindow())),
        {.notTrusted =
                u"The file is copied. Instant paste needs an X server with the XTEST extension and a window manager."_s,
            .notPasted = u"The file is copied, but instant paste could not complete."_s},
        [&launcher, path] { recordPaste(launcher, path); });
}

void copyFilePath(LauncherContext& launcher, const QString& path)
{
    const Errand errand = launcher.errand();
    copyToClipboard(errand,
        Delivery::of(ClipboardCopyBackText{pastedPathOrAddress(addressOf(path)), {}}, u"Could not copy path"_s),
        [errand] { errand.mention(u"Path copied"_s); });
}

}

LauncherMarks RowKinds::marks(const FileSearchMatch& match, const LauncherServices& services)
{
    return Marks::of(*services.fileUsage, match.item.path);
}

LauncherRow RowKinds::row(const FileSearchMatch& match, LauncherMarks marks, Date now)
{
    const DiscoveredFileItem& item = match.item;
    const QString symbol = item.isDirectory ? u"folder"_s : u"doc"_s;
    return {
        .symbol = symbol,
        .title = item.name,
        .badges = Marks::badges(marks, u" file"_s),
        .subtitle =
            subtitleOf({item.pathHint, item.modificationDate ? relativeDate(*item.modificationDate, now) : QString()}),
        .kind = item.isDirectory ? u"Folder"_s : u"File"_s,
        .actionSymbol = symbol,
        .hint = item.isDirectory ? u"Opens this folder"_s : u"Opens this file"_s,
        .isPath = true,
    };
}

LauncherMenu RowKinds::menu(const FileSearchMatch& match, LauncherMarks marks)
{
    return {
        {
            LauncherMenuEntry::primary(u"Open"_s),
            {u"Show in File Manager"_s, LauncherAction::revealFile},
            {.title = u"Paste / Attach File"_s,
                .action = LauncherAction::pasteFile,
                .isListed = !match.item.isDirectory},
            {u"Copy Path"_s, LauncherAction::copyFilePath},
        },
        Marks::entries(marks),
    };
}

void RowKinds::perform(LauncherAction action, const FileSearchMatch& match, LauncherContext& launcher)
{
    const DiscoveredFileItem& item = match.item;
    switch (action) {
    case LauncherAction::primary:
        return openFile(launcher, match, Launch::file, u"Could not open %1."_s);
    case LauncherAction::revealFile:
        return openFile(launcher, match, DesktopFiles::reveal, u"Could not show %1 in its folder."_s);
    case LauncherAction::pasteFile:
        return pasteFileIntoPreviousApp(launcher, item.path);
    case LauncherAction::copyFilePath:
        return copyFilePath(launcher, item.path);
    case LauncherAction::togglePinned:
        return Marks::togglePinned(launcher, launcher.services().fileUsage, item.path);
    case LauncherAction::toggleFavorite:
        return Marks::toggleFavorite(launcher, launcher.services().fileUsage, item.path);
    default:
        return;
    }
}
