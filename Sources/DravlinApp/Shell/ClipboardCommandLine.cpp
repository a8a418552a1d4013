#include "Shell/ClipboardCommandLine.h"

#include "Desktop/DesktopWords.h"
#include "Integrations/ClipboardCopyBackCoordinator.h"
#include "Integrations/ClipboardHistory.h"
#include "Integrations/UserDefaultsClipboardExclusionStore.h"
#include "Shell/LastingProcess.h"

#include <QTextStream>

using namespace Qt::StringLiterals;
using Outcome = AccessibilityAutoPasteService::Outcome;

namespace {

void print(FILE* stream, const QString& line) { QTextStream(stream) << line << '\n'; }

struct CopyBackFlag {
    enum class Names { anItem, aText };

    QLatin1StringView flag;
    Names names;
    bool autoPaste;
};
constexpr CopyBackFlag copyBackFlags[] = {
    {"--clipboard-copy-back"_L1, CopyBackFlag::Names::anItem, false},
    {"--clipboard-auto-paste"_L1, CopyBackFlag::Names::anItem, true},
    {"--clipboard-copy-search"_L1, CopyBackFlag::Names::aText, false},
    {"--clipboard-auto-paste-search"_L1, CopyBackFlag::Names::aText, true},
};

QString report(const ClipboardCopyBackCoordinator::Result& pasted, const QString& itemID)
{
    if (!pasted)
        return " copied back: "_L1 + itemID;
    switch (*pasted) {
    case Outcome::success:
        return " copied back and auto-pasted: "_L1 + itemID;
    case Outcome::notTrusted:
        return desktopWords(u" copied back. Auto-paste requires Accessibility permission for Dravlin in "
                            "System Settings > Privacy & Security > Accessibility."_s);
    default:
        return desktopWords(u" copied back, but auto-paste could not safely activate the target app or create the "
                            "Command-V event."_s);
    }
}

int copyBack(const CopyBackFlag& flag, const QString& argument)
{
    const bool isSearch = flag.names == CopyBackFlag::Names::aText;
    try {
        CopyBackDestination destination{flag.autoPaste, {}};
        if (flag.autoPaste)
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
        print(stdout, (isSearch ? "Clipboard search match"_L1 : "Clipboard item"_L1) + report(pasted, itemID));
        return EXIT_SUCCESS;
    } catch (const std::exception& error) {
        print(stderr,
            (isSearch ? "Clipboard search copy-back failed: "_L1 : "Clipboard copy-back failed: "_L1)
                + QString::fromUtf8(error.what()));
        return EXIT_FAILURE;
    }
}

int changeExclusions(const QString& application, bool isExcluded)
{
    try {
        UserDefaultsClipboardExclusionStore().setExcluded(application, isExcluded);
        return EXIT_SUCCESS;
    } catch (const AnyError& error) {
        print(stderr, "The list of excluded applications could not be changed: "_L1 + QString::fromUtf8(error.what()));
        return EXIT_FAILURE;
    }
}

int listExclusions()
{
    QStringList applications = UserDefaultsClipboardExclusionStore().excludedBundleIdentifiers().values();
    applications.sort();
    for (const QString& application : applications)
        print(stdout, application);
    return EXIT_SUCCESS;
}

std::optional<QString> argumentValue(const QStringList& arguments, QLatin1StringView flag)
{
    const qsizetype place = arguments.indexOf(flag);
    return place >= 0 && place + 1 < arguments.size() ? std::optional(arguments[place + 1]) : std::nullopt;
}

}

std::optional<int> ClipboardCommandLine::run(const QStringList& arguments)
{
    for (const CopyBackFlag& flag : copyBackFlags) {
        if (const auto argument = argumentValue(arguments, flag.flag)) {
            return runInLastingProcess(
                [&] { return copyBack(flag, *argument); }, [] { Pasteboard::general()->waitUntilReplaced(); });
        }
    }
    if (const auto application = argumentValue(arguments, "--clipboard-exclude-app"_L1))
        return changeExclusions(*application, true);
    if (const auto application = argumentValue(arguments, "--clipboard-include-app"_L1))
        return changeExclusions(*application, false);
    if (arguments.contains("--clipboard-list-excluded-apps"_L1))
        return listExclusions();
    return std::nullopt;
}
