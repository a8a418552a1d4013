#include "Shell/CommandLine.h"

#include "SelfChecks/Modes.h"
#include "Shell/ClipboardCommandLine.h"
#include "Shell/LaunchAtLoginCommandLine.h"

using namespace Qt::StringLiterals;

namespace {

struct Mode {
    QLatin1StringView flag;
    // A function prints its own words and gives the exit status. One with a parameter gets what follows the flag.
    std::variant<const SelfCheckMode*, int (*)(), int (*)(const QString&)> work;
};

// Of several flags on a command line, the one that stands first here counts. Each that ends in "-smoke" or "-soak" is
// run as a test: Tests/SelfChecks.cmake finds them in this file.
constexpr Mode modes[] = {
    {"--acceptance-smoke"_L1, &foundationAcceptance},

    {"--clipboard-monitor-smoke"_L1, &clipboardMonitorAcceptance},
    {"--clipboard-capture-smoke"_L1, &clipboardCaptureAcceptance},
    {"--clipboard-storage-smoke"_L1, &clipboardStorageAcceptance},
    {"--clipboard-deduplication-smoke"_L1, &clipboardDeduplicationAcceptance},
    {"--clipboard-history-smoke"_L1, &clipboardHistoryAcceptance},
    {"--clipboard-sensitivity-smoke"_L1, &clipboardSensitivityAcceptance},
    {"--clipboard-copy-back-smoke"_L1, &clipboardCopyBackAcceptance},
    {"--clipboard-ocr-smoke"_L1, &clipboardOCRAcceptance},

    {"--m2-app-search-smoke"_L1, &applicationSearchAcceptance},
    {"--m2-file-search-smoke"_L1, &fileSearchAcceptance},
    {"--m3-productivity-smoke"_L1, &productivityAcceptance},
    {"--m4-window-management-smoke"_L1, &windowManagementAcceptance},
    {"--m4-workspace-smoke"_L1, &workspaceAcceptance},
    {"--m5-extension-smoke"_L1, &extensionAcceptance},
    {"--m6-personal-stable-smoke"_L1, &personalStableAcceptance},
    {"--m7-ai-provider-smoke"_L1, &aiProviderAcceptance},
    {"--m7-local-model-smoke"_L1, &aiLocalModelAcceptance},
    {"--m7-ai-experience-smoke"_L1, &m7AIExperienceAcceptance},
    {"--m7-advanced-context-smoke"_L1, &m7AdvancedContextAcceptance},
    {"--m7-workflow-foundation-smoke"_L1, &m7WorkflowAcceptance},
    {"--m7-shortcuts-settings-smoke"_L1, &m7ShortcutSettingsAcceptance},
    {"--m7-calendar-integration-smoke"_L1, &m7CalendarAcceptance},
    {"--m7-contacts-context-smoke"_L1, &m7ContactsAcceptance},
    {"--m8-update-transport-smoke"_L1, &m8UpdateTransportAcceptance},
    {"--m8-product-ux-smoke"_L1, &m8ProductUXAcceptance},
    {"--m8-launch-at-login-smoke"_L1, &m8LaunchAtLoginAcceptance},
    {"--m8-final-rc-polish-smoke"_L1, &m8FinalRCPolishAcceptance},
    {"--m8-launch-at-login-status"_L1, LaunchAtLoginCommandLine::status},
    {"--m8-launch-at-login-ensure"_L1, LaunchAtLoginCommandLine::ensure},
    {"--m9-sdk-catalog-bridge-smoke"_L1, &m9SDKCatalogBridgeAcceptance},
    {"--m9-extension-manager-smoke"_L1, &m9ExtensionManagerAcceptance},
    {"--m9-signed-package-trust-smoke"_L1, &m9SignedPackageTrustAcceptance},
    {"--m9-extension-gallery-smoke"_L1, &m9ExtensionGalleryAcceptance},

    {"--clipboard-copy-back"_L1, ClipboardCommandLine::copyBack},
    {"--clipboard-auto-paste"_L1, ClipboardCommandLine::autoPaste},
    {"--clipboard-copy-search"_L1, ClipboardCommandLine::copySearch},
    {"--clipboard-auto-paste-search"_L1, ClipboardCommandLine::autoPasteSearch},
    {"--clipboard-exclude-app"_L1, ClipboardCommandLine::exclude},
    {"--clipboard-include-app"_L1, ClipboardCommandLine::include},
    {"--clipboard-list-excluded-apps"_L1, ClipboardCommandLine::listExcluded},

    {"--clipboard-burst-soak"_L1, &clipboardBurstSoakAcceptance},
    {"--clipboard-soak"_L1, &clipboardSoakAcceptance},
};

std::optional<QString> argumentValue(const QStringList& arguments, QLatin1StringView flag)
{
    const qsizetype place = arguments.indexOf(flag);
    return place >= 0 && place + 1 < arguments.size() ? std::optional(arguments[place + 1]) : std::nullopt;
}

// A flag that lacks its argument selects nothing.
struct Start {
    std::optional<QString> argument;

    std::optional<int> operator()(int (*work)()) const { return work(); }
    std::optional<int> operator()(int (*work)(const QString&)) const
    {
        return argument ? std::optional(work(*argument)) : std::nullopt;
    }
    std::optional<int> operator()(const SelfCheckMode* selfCheck) const
    {
        if (selfCheck->needsArgument() && !argument)
            return std::nullopt;
        runSelfCheck(*selfCheck, argument.value_or(QString()));
    }
};

}

std::optional<int> CommandLine::run(const QStringList& arguments)
{
    for (const Mode& mode : modes) {
        if (!arguments.contains(mode.flag))
            continue;
        if (const auto status = std::visit(Start{argumentValue(arguments, mode.flag)}, mode.work))
            return status;
    }
    return std::nullopt;
}
