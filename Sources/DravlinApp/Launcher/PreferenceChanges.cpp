#include "Launcher/PreferenceChanges.h"

#include "Base/Reason.h"
#include "Launcher/Errand.h"
#include "Launcher/PreferenceWriter.h"
#include "Launcher/Unavailable.h"
#include "Workspace/SettingsCatalog.h"
#include "Json/ChangedFields.h"

using namespace Qt::StringLiterals;

namespace {

// Changes one preference, and gives the sentence that tells of it.
struct Apply {
    WorkspacePreferences& preferences;

    using Told = std::optional<QString>;

    Told operator()(DravlinThemePreference theme) const
    {
        preferences.theme = theme;
        return u"Theme changed to "_s + displayName(theme);
    }
    Told operator()(DravlinAccentPreference accent) const
    {
        preferences.accent = accent;
        return u"Accent changed to "_s + displayName(accent);
    }
    Told operator()(LauncherResultDensity density) const
    {
        preferences.resultDensity = density;
        return u"Result density changed to "_s + displayName(density);
    }
    Told operator()(LauncherOpacity opacity) const
    {
        preferences.launcherOpacity = opacity;
        return u"Launcher transparency updated"_s;
    }
    Told operator()(ClipboardFavoriteOrdering ordering) const
    {
        preferences.clipboardFavoriteOrdering = ordering;
        return ordering == ClipboardFavoriteOrdering::chronological ? u"Favorites keep their date position"_s
                                                                    : u"Favorites receive a ranking boost"_s;
    }
    Told operator()(WorkspaceSettingStep step) const
    {
        const auto toggle = [](bool& isOn, const QString& whenOn, const QString& whenOff) {
            isOn = !isOn;
            return isOn ? whenOn : whenOff;
        };
        switch (step) {
        case WorkspaceSettingStep::toggleResultTypeBadges:
            return toggle(
                preferences.showResultTypeBadges, u"Result type badges enabled"_s, u"Result type badges hidden"_s);
        case WorkspaceSettingStep::toggleDestructiveConfirmation:
            return toggle(preferences.confirmDestructiveActions, u"Delete confirmations enabled"_s,
                u"Delete confirmations disabled"_s);
        case WorkspaceSettingStep::toggleHideLauncherWhenOpeningToolWindows:
            return toggle(preferences.hideLauncherWhenOpeningToolWindows,
                u"Launcher will hide before opening tool windows"_s,
                u"Launcher will remain visible behind tool windows"_s);
        case WorkspaceSettingStep::toggleAlwaysShowClipboardFavorites:
            return toggle(preferences.alwaysShowClipboardFavorites, u"Favorites stay visible without Load More"_s,
                u"Favorites now follow clipboard pagination"_s);
        case WorkspaceSettingStep::openClipboardFiles:
        case WorkspaceSettingStep::openSettings:
        case WorkspaceSettingStep::openPermissions:
        case WorkspaceSettingStep::openShortcuts:
        case WorkspaceSettingStep::exportUserData:
        case WorkspaceSettingStep::importUserData:
        case WorkspaceSettingStep::openAIProviders:
            return std::nullopt;
        }
        Q_UNREACHABLE();
    }
};

void changePreferences(UnifiedLauncherModel& model, const WorkspacePreferences& preferences, const QString& success,
    const QString& failure, const std::function<bool(const QString&)>& failed)
{
    const Errand errand(model);
    const auto fail = [errand, failed](const QString& text) {
        if (failed && failed(text))
            errand.mention(text);
        else
            errand.tell(text);
    };
    const auto store = model.services().workspaceStore;
    if (!store)
        return fail(Unavailable::settings);
    const auto writer = model.services().preferenceWriter;
    const auto edit = [before = model.workspacePreferences(), preferences](
                          WorkspacePreferences& stored) { Json::takeChangedFields(stored, before, preferences); };
    const auto change = writer->announce(edit);
    model.setWorkspacePreferences(preferences);
    errand.mention(success);

    const auto write = [=](std::stop_token) { writer->write(change, *store); };
    const auto report = [=, &model](std::future<void> written) {
        if (!writer->settle(change))
            return;
        followStoredPreferences(model);
        try {
            written.get();
            model.refresh();
            errand.mention(success);
        } catch (const std::exception& error) {
            qWarning("The preferences weren't saved: %s", error.what());
            model.refresh();
            fail(withReason(failure, error));
        }
    };
    Background::run(&model, Background::Kind::longWait, write, report).letFinish();
}

}

void applyWorkspaceSetting(UnifiedLauncherModel& model, const WorkspaceSettingAction& action)
{
    WorkspacePreferences preferences = model.workspacePreferences();
    if (const auto told = std::visit(Apply{preferences}, action))
        changePreferences(model, preferences, *told, u"Setting could not be saved."_s, {});
}

void followStoredPreferences(UnifiedLauncherModel& model)
{
    const LauncherServices& services = model.services();
    if (services.workspaceStore && services.preferenceWriter->isSettled())
        model.setWorkspacePreferences(services.workspaceStore->snapshot().preferences);
}

void replaceWorkspacePreferences(UnifiedLauncherModel& model, const WorkspacePreferences& preferences,
    const std::function<bool(const QString&)>& failed)
{
    changePreferences(model, preferences, u"Settings updated"_s, u"Settings could not be saved."_s, failed);
}
