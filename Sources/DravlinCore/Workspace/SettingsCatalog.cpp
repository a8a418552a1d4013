#include "Workspace/SettingsCatalog.h"

#include "Workspace/WorkspacePreferences.h"

using namespace Qt::StringLiterals;
using enum WorkspaceSettingStep;

namespace {

QStringList list(QStringView names) { return names.toString().split(u", "_s); }

// What the choices of one preference have in common.
struct ChoiceGroup {
    QString idPrefix;
    QString titlePrefix;
    QString subtitleWhenSelected;
    QString subtitle;
    QStringList aliases;
    QStringList keywords;
};

// What is particular to each choice, in the order of the cases.
struct ChoiceLook {
    QString iconName;
    QString valueWord;
};

template <typename Choice>
QList<SettingEntry> choices(
    const ChoiceGroup& group, Choice current, const ChoiceLook (&looks)[caseNames<Choice>.size()])
{
    QList<SettingEntry> entries;
    for (const Choice choice : allCases<Choice>()) {
        const ChoiceLook& look = looks[std::size_t(choice)];
        const QString name = displayName(choice);
        const bool selected = choice == current;
        entries.append({group.idPrefix + rawValue(choice), group.titlePrefix + name,
            selected ? group.subtitleWhenSelected : group.subtitle, look.iconName, QStringList(name) + group.aliases,
            group.keywords, selected, choice, look.valueWord});
    }
    return entries;
}

QList<SettingEntry> themes(DravlinThemePreference current)
{
    const ChoiceGroup group = {u"appearance.theme."_s, u"Theme: "_s, u"Current appearance"_s,
        u"Switch Dravlin appearance"_s, list(u"appearance, color scheme"),
        list(u"theme, appearance, light, dark, system")};
    return choices(group, current,
        {{u"circle.lefthalf.filled"_s, u"system"_s}, {u"sun.max.fill"_s, u"light"_s}, {u"moon.fill"_s, u"dark"_s}});
}

QList<SettingEntry> accents(DravlinAccentPreference current)
{
    const ChoiceGroup group = {u"appearance.accent."_s, u"Accent: "_s, u"Current accent"_s,
        u"Change the launcher accent"_s, list(u"accent color"), list(u"accent, color, theme")};
    const QString icon = u"paintpalette.fill"_s;
    return choices(group, current,
        {{icon, u"system"_s}, {icon, u"blue"_s}, {icon, u"purple"_s}, {icon, u"green"_s}, {icon, u"orange"_s}});
}

QList<SettingEntry> densities(LauncherResultDensity current)
{
    const ChoiceGroup group = {u"launcher.density."_s, u"Result Density: "_s, u"Current result spacing"_s,
        u"Change launcher row spacing"_s, list(u"rows, spacing"),
        list(u"launcher, density, compact, comfortable, spacing")};
    return choices(group, current,
        {{u"rectangle.expand.vertical"_s, u"comfortable"_s}, {u"rectangle.compress.vertical"_s, u"compact"_s}});
}

QList<SettingEntry> favoriteOrderings(ClipboardFavoriteOrdering current)
{
    const ChoiceGroup group = {u"clipboard.favorite-ordering."_s, u"Favorite Ordering: "_s,
        u"Current clipboard favorite ordering"_s, u"Change how favorites affect clipboard ranking"_s,
        list(u"favorite order, favorite priority"),
        list(u"clipboard, favorite, favorites, order, priority, date, ranking")};
    return choices(group, current, {{u"clock"_s, u"date"_s}, {u"star.fill"_s, u"priority"_s}});
}

QList<SettingEntry> switches(const WorkspacePreferences& preferences)
{
    const bool showsBadges = preferences.showResultTypeBadges;
    const bool confirms = preferences.confirmDestructiveActions;
    const bool hidesLauncher = preferences.hideLauncherWhenOpeningToolWindows;
    const bool showsFavorites = preferences.alwaysShowClipboardFavorites;
    const int transparency = int((1 - preferences.launcherOpacity) * 100);
    return {
        {u"launcher.type-badges"_s, showsBadges ? u"Hide Result Type Badges"_s : u"Show Result Type Badges"_s,
            u"Show labels such as File, Note, Snippet, and Command"_s, u"tag"_s, list(u"badges, result labels, types"),
            list(u"launcher, badge, label, type"), showsBadges, toggleResultTypeBadges},
        {u"safety.confirm-destructive"_s,
            confirms ? u"Disable Delete Confirmations"_s : u"Enable Delete Confirmations"_s,
            u"Confirm destructive deletes before removing saved data"_s, u"exclamationmark.shield"_s,
            list(u"delete confirmation, confirm delete, safety"), list(u"safety, delete, confirmation, destructive"),
            confirms, toggleDestructiveConfirmation},
        {u"appearance.opacity"_s, u"Launcher Transparency: %1%"_s.arg(transparency),
            u"Adjust Launcher opacity in Settings > Appearance"_s, u"circle.lefthalf.striped.horizontal"_s,
            list(u"opacity, transparency, alpha, appearance"),
            list(u"appearance, opacity, transparency, alpha, launcher"), false, openSettings},
        {u"behavior.tool-windows"_s,
            hidesLauncher ? u"Tool Windows: Hide Launcher"_s : u"Tool Windows: Keep Launcher Visible"_s,
            u"Avoid AI and workflow windows appearing behind the floating Launcher"_s, u"macwindow.on.rectangle"_s,
            list(u"window behavior, hide launcher, tool windows"), list(u"window, tool, launcher, behavior, focus"),
            hidesLauncher, toggleHideLauncherWhenOpeningToolWindows},
        {u"clipboard.favorites-visible"_s,
            showsFavorites ? u"Favorites: Always Visible"_s : u"Favorites: Follow Pagination"_s,
            u"Favorites stay available without Load More while keeping their normal date position"_s, u"star"_s,
            list(u"clipboard favorites, favorite visibility, load more"),
            list(u"clipboard, favorite, favorites, pagination, load more, history"), showsFavorites,
            toggleAlwaysShowClipboardFavorites},
    };
}

QList<SettingEntry> places()
{
    return {
        {u"files.search-locations"_s, u"File Search Locations"_s,
            u"Add, remove, or refresh local folders and volumes used by Files search"_s, u"folder.badge.gearshape"_s,
            list(u"search folders, search paths, file locations, indexed folders"),
            list(u"files, folders, paths, locations, volumes, index, search"), false, openClipboardFiles},
        {u"privacy.permissions"_s, u"Privacy & Permissions"_s,
            u"Review optional macOS access and explicit permission actions"_s, u"hand.raised"_s,
            // "calendar" and "contacts" stay keywords, or this would stand above the commands of that name.
            list(u"permissions, privacy, microphone, screen recording, accessibility"),
            list(u"privacy, permission, access, microphone, speech, screen, calendar, contacts, accessibility"), false,
            openPermissions},
        {u"settings.shortcuts"_s, u"Keyboard Shortcuts"_s, u"Open the complete Dravlin shortcut guide"_s, u"keyboard"_s,
            list(u"shortcuts, hotkeys, keyboard, keys"), list(u"shortcut, hotkey, keyboard, global, keys"), false,
            openShortcuts},
        {u"settings.open"_s, u"Open Dravlin Settings"_s, u"Manage appearance, launcher behavior, and local data"_s,
            u"gearshape"_s, list(u"settings, preferences, prefs"), list(u"settings, preferences, configuration"), false,
            openSettings},
        {u"ai.providers"_s, u"AI Providers"_s, u"Configure optional BYOK providers and protected credentials"_s,
            u"sparkles"_s, list(u"ai, byok, provider, providers"),
            list(u"ai, provider, credential, keychain, byok, optional"), false, openAIProviders},
        {u"data.export"_s, u"Export Dravlin User Data"_s,
            u"Export Notes, Quicklinks, Snippets, window layouts, and preferences"_s, u"square.and.arrow.up"_s,
            list(u"backup, export, save data"), list(u"data, backup, archive, export"), false, exportUserData},
        {u"data.import"_s, u"Import Dravlin User Data"_s, u"Preview and restore a checksummed Dravlin archive"_s,
            u"square.and.arrow.down"_s, list(u"restore, import, load data"), list(u"data, restore, archive, import"),
            false, importUserData},
    };
}

}

QList<SettingEntry> SettingsCatalog::entries(const WorkspacePreferences& preferences)
{
    return themes(preferences.theme) + accents(preferences.accent) + densities(preferences.resultDensity)
        + switches(preferences) + favoriteOrderings(preferences.clipboardFavoriteOrdering) + places();
}
