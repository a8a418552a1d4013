#include "Shell/ClipboardCommandLine.h"

#include "Applications/InstalledApplications.h"
#include "Recording/ClipboardCopyBackCoordinator.h"
#include "Recording/ClipboardHistory.h"
#include "Recording/UserDefaultsClipboardExclusionStore.h"
#include "Shell/LastingProcess.h"
#include "Wayland/WaylandDesktop.h"

#include <QTextStream>

using namespace Qt::StringLiterals;
using Outcome = AccessibilityAutoPasteService::Outcome;

namespace {

void print(FILE* stream, const QString& line) { QTextStream(stream) << line << '\n'; }

enum class Names { anItem, aText };
enum class Then { nothing, paste };

QString report(const ClipboardCopyBackCoordinator::Result& pasted, const QString& itemID,
    const std::optional<ApplicationWindow>& window)
{
    if (window && window->isNative && pasted != Outcome::success)
        return u" copied back. Press Ctrl+V to paste it: this desktop doesn't let Dravlin do that."_s;
    if (!pasted)
        return " copied back: "_L1 + itemID;
    if (pasted == Outcome::success && window) // else nobody got the keys
        return " copied back and auto-pasted: "_L1 + itemID;
    if (pasted == Outcome::notTrusted)
        return u" copied back. Auto-paste needs an X server with the XTEST extension and a window manager."_s;
    return u" copied back, but auto-paste could not safely activate the target app or create the Ctrl+V event."_s;
}

int restore(const QString& argument, Names names, Then then)
{
    const bool isSearch = names == Names::aText;
    try {
        CopyBackDestination destination{then == Then::paste, {}};
        if (destination.autoPaste)
            destination.window = ApplicationWindows::active();
        const auto storage = openClipboardHistory();
        QString itemID = argument;
        if (isSearch) {
            const auto matches = storage->search({.text = argument, .limit = 1});
            if (matches.isEmpty()) {
                print(stderr, "No clipboard history match for query: "_L1 + argument);
                return EXIT_FAILURE;
            }
            itemID = matches.first().id;
        }
        const ClipboardCopyBackCoordinator coordinator(storage, SystemClipboardCopyBackService(Pasteboard::general()));
        const auto pasted = coordinator.copyBack(itemID, destination);
        print(stdout,
            (isSearch ? "Clipboard search match"_L1 : "Clipboard item"_L1)
                + report(pasted, itemID, destination.window));
        return EXIT_SUCCESS;
    } catch (const std::exception& error) {
        print(stderr,
            (isSearch ? "Clipboard search copy-back failed: "_L1 : "Clipboard copy-back failed: "_L1)
                + errorName(error));
        return EXIT_FAILURE;
    }
}

int restoreAndStay(const QString& argument, Names names, Then then)
{
    return runInLastingProcess(
        [&] { return restore(argument, names, then); }, [] { Pasteboard::general()->waitUntilReplaced(); });
}

// A mistaken identifier is kept all the same, and the application's copies would go on being recorded.
void warnOfUnknown(const QString& application)
{
    if (application.isEmpty() || InstalledApplications::find(application))
        return;
    QStringList similar;
    for (const InstalledApplication& installed : InstalledApplications::all()) {
        if ((installed.identifier + u'\n' + installed.name).contains(application, Qt::CaseInsensitive))
            similar.append(installed.identifier);
    }
    const QString warning = u"No installed application has the identifier \"%1\"."_s.arg(application);
    print(stderr, similar.isEmpty() ? warning : warning + " Did you mean "_L1 + similar.join(" or "_L1) + u'?');
}

int changeExclusions(const QString& application, bool isExcluded)
{
    if (application.trimmed().isEmpty()) {
        print(stderr, u"Which application? Give its identifier."_s);
        return EXIT_FAILURE;
    }
    try {
        UserDefaultsClipboardExclusionStore().setExcluded(application, isExcluded);
        return EXIT_SUCCESS;
    } catch (const AnyError& error) {
        print(stderr, "The list of excluded applications could not be changed: "_L1 + errorName(error));
        return EXIT_FAILURE;
    }
}

}

int ClipboardCommandLine::copyBack(const QString& itemID)
{
    return restoreAndStay(itemID, Names::anItem, Then::nothing);
}
int ClipboardCommandLine::autoPaste(const QString& itemID)
{
    return restoreAndStay(itemID, Names::anItem, Then::paste);
}
int ClipboardCommandLine::copySearch(const QString& text) { return restoreAndStay(text, Names::aText, Then::nothing); }
int ClipboardCommandLine::autoPasteSearch(const QString& text)
{
    return restoreAndStay(text, Names::aText, Then::paste);
}

int ClipboardCommandLine::exclude(const QString& application)
{
    if (isWaylandDesktop())
        print(stderr,
            u"Programs that run natively on Wayland don't tell their names: their copies are still recorded."_s);
    warnOfUnknown(application.trimmed());
    return changeExclusions(application, true);
}
int ClipboardCommandLine::include(const QString& application) { return changeExclusions(application, false); }

int ClipboardCommandLine::listExcluded()
{
    try {
        QStringList applications = UserDefaultsClipboardExclusionStore().excludedBundleIdentifiers().values();
        applications.sort();
        for (const QString& application : applications)
            print(stdout, application);
        return EXIT_SUCCESS;
    } catch (const AnyError& error) {
        print(stderr, "The list of excluded applications could not be read: "_L1 + errorName(error));
        return EXIT_FAILURE;
    }
}
