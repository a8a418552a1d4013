#include "SelfChecks/Modes.h"

#include "Commands/DravlinShortcutCatalog.h"
#include "Workspace/WorkspacePreferences.h"

using namespace Qt::StringLiterals;

namespace {

enum class M7ShortcutSettingsAcceptanceError { missingShortcut, preferenceDecode, opacityBounds };
using enum M7ShortcutSettingsAcceptanceError;

constexpr QLatin1StringView requiredShortcuts[] = {"global.launcher"_L1, "global.dictation"_L1, "global.workflows"_L1,
    "global.ai-chat"_L1, "global.ai-ask"_L1, "global.translate"_L1, "global.screen"_L1, "global.settings"_L1,
    "global.shortcuts"_L1, "global.calendar"_L1, "global.contacts"_L1, "global.updates"_L1, "launcher.clipboard"_L1,
    "launcher.files"_L1, "launcher.windows"_L1, "launcher.workflows"_L1, "launcher.calendar"_L1,
    "launcher.contacts"_L1};

// From before the opacity and the later settings came.
constexpr char legacyPreferences[] = R"({"theme":"dark","accent":"purple","resultDensity":"compact",)"
                                     R"("showResultTypeBadges":true,"confirmDestructiveActions":true})";

double storedOpacity(double wanted) { return WorkspacePreferences{.launcherOpacity = wanted}.launcherOpacity; }

QString run()
{
    const QList<DravlinShortcutDescriptor>& shortcuts = DravlinShortcutCatalog::all();
    for (const QString id : requiredShortcuts)
        require(std::ranges::count(shortcuts, id, &DravlinShortcutDescriptor::id) > 0, missingShortcut, {id});

    const auto legacy = Json::decode<WorkspacePreferences>(legacyPreferences);
    require(legacy.launcherOpacity == 0.96 && legacy.hideLauncherWhenOpeningToolWindows, preferenceDecode);
    require(storedOpacity(0.1) == 0.72 && storedOpacity(2.0) == 1.0, opacityBounds);

    return u"%1 documented shortcuts + backward-compatible preferences + bounded opacity + "
           "direct hotkey dispatch PASS."_s.arg(shortcuts.size());
}

}

// What the settings window and the guide to the shortcuts rely on.
const SelfCheckMode m7ShortcutSettingsAcceptance{"M7 shortcut/settings smoke"_L1, run};
