#include "Commands/BuiltinCommands.h"

using namespace Qt::StringLiterals;

namespace {

struct Action {
    QUtf8StringView id, title, keyboardHint;
};
constexpr Action open(QUtf8StringView title = "Open", QUtf8StringView keyboardHint = {})
{
    return {"open", title, keyboardHint};
}
constexpr Action run(QUtf8StringView title = "Run", QUtf8StringView keyboardHint = {})
{
    return {"run", title, keyboardHint};
}

struct Row {
    QUtf8StringView id, title, iconName;
    Action action;
    QUtf8StringView subtitle;
    QUtf8StringView keywords, aliases; // each separated by commas
    CommandPermission permission = CommandPermission::none;
};

using enum CommandPermission;

// clang-format off
constexpr Row rows[] = {
    {"launcher.open-settings", "Open Settings", "gearshape", open("Open", "⌥⇧,"),
        "Configure Dravlin",
        "preferences, configuration", "settings, prefs"},
    {"launcher.open-shortcuts", "Keyboard Shortcuts", "keyboard", open("Open", "⌥⇧K"),
        "Open the complete Dravlin shortcut guide",
        "shortcuts, hotkeys, keyboard, keys", "shortcuts, hotkeys, keyboard shortcuts"},
    {"launcher.emoji-picker", "Emoji & Symbols", "face.smiling", open("Open", "⌘E"),
        "Open the full macOS emoji library",
        "emoji, emojis, symbols, characters", "emoji, emojis"},
    {"launcher.add-search-folder", "Add File Search Location", "folder.badge.plus", open("Choose Location", "⌘⌥F"),
        "Choose folders or mounted volumes for local Files search",
        "files, folders, search, index, volume, path, locations", "add folder, search folder, add search path, add volume"},
    {"launcher.manage-search-locations", "Manage File Search Locations", "folder.badge.gearshape", open("Open Settings"),
        "Add, remove, or refresh folders and volumes used by Files search",
        "files, folders, search, index, volume, path, locations, settings", "search locations, file paths, search roots"},
    {"launcher.refresh-file-index", "Refresh File Index", "arrow.clockwise", run("Refresh"),
        "Refresh Dravlin's local index for added search folders",
        "files, folders, search, reindex, refresh", "reindex, refresh files"},
    {"launcher.open-accessibility", "Accessibility Settings", "accessibility", open("Open Settings"),
        "Open macOS Accessibility privacy settings for Instant Paste",
        "paste, permission, privacy, access", "accessibility, paste permission"},
    {"launcher.show-about", "About Dravlin", "info.circle", open(),
        "Ownership, privacy, and product information",
        "version, about", "about"},

    {"ai.configure-providers", "AI Providers", "sparkles", open("Configure"),
        "Configure optional BYOK AI providers",
        "ai, provider, providers, byok, keychain", "configure ai, ai settings, byok"},
    {"ai.ask", "Ask AI", "sparkles.rectangle.stack", run("Ask", "⌥⇧A"),
        "Send one prompt using your selected AI provider",
        "ai, ask, prompt, question, answer", "ask ai, question ai"},
    {"ai.chat", "AI Chat", "bubble.left.and.bubble.right", open("Open", "⌥⇧C"),
        "Open a bounded multi-turn AI conversation",
        "ai, chat, conversation, assistant", "chat ai, open ai chat"},
    {"ai.agent", "AI Agent Planner", "point.3.connected.trianglepath.dotted", open(),
        "Plan and reason without executing Mac actions",
        "ai, agent, plan, planner, reason", "agent, ai planner, plan with ai"},
    {"ai.translate", "Translate Text", "character.book.closed", open("Translate", "⌥⇧T"),
        "Translate text only after you choose Translate",
        "ai, translate, translation, language", "translate, translation"},
    {"ai.dictate", "Dictation", "mic", open("Open", "⌥⇧D"),
        "Transcribe microphone input on-device after you press Start",
        "ai, dictation, dictate, speech, voice, microphone", "dictate, voice to text"},
    {"ai.screen-context", "Screen Context", "rectangle.on.rectangle", open("Open", "⌥⇧S"),
        "Capture one window, extract text locally, and review before AI",
        "ai, screen, context, window, read, analyze", "screen context, read screen, analyze screen"},

    {"calendar.open", "Calendar", "calendar", open("Open", "⌥⇧E"),
        "Review upcoming events locally after explicit Calendar access",
        "calendar, event, events, schedule, agenda, today, tomorrow", "calendar, events, agenda, schedule", calendar},
    {"contacts.open", "Contacts", "person.crop.circle", open("Open", "⌥⇧P"),
        "Search bounded contact details locally after explicit Contacts access",
        "contacts, contact, people, person, phone, email", "contacts, people, address book", contacts},

    {"updates.open", "Check for Updates", "arrow.triangle.2.circlepath", open("Open", "⌥⇧U"),
        "Open the explicit verified Dravlin Update Center",
        "update, updates, upgrade, version, release", "check updates, update dravlin, new version"},
    {"workflow.manage", "Manage Workflows", "point.3.connected.trianglepath.dotted", open("Manage", "⌥⇧W"),
        "Create, edit, run, and delete local Dravlin workflows",
        "workflow, workflows, macro, macros, automation", "workflows, macros, workflow manager"},
    {"workflow.cancel", "Cancel Running Workflow", "stop.circle", {"cancel", "Cancel", {}},
        "Cancel the active Dravlin workflow safely",
        "workflow, macro, cancel, stop, automation", "stop workflow, cancel macro"},

    {"notes.add", "New Note", "note.text.badge.plus", open("Create"),
        "Create a local searchable note",
        "note, notes, memo, text", "new note, add note"},
    {"workspace.export", "Export Dravlin User Data", "square.and.arrow.up", open("Export"),
        "Export Notes, Quicklinks, Snippets, window layouts, and preferences",
        "export, backup, archive, notes, settings", "backup dravlin, export data"},
    {"workspace.import", "Import Dravlin User Data", "square.and.arrow.down", open("Import"),
        "Preview and restore a checksummed Dravlin user-data archive",
        "import, restore, archive, notes, settings", "restore dravlin, import data"},
    {"productivity.add-quicklink", "Add Quicklink", "link.badge.plus", open("Create"),
        "Create a URL, file, folder, or parameterized link",
        "quicklink, link, url, shortcut", "new quicklink, add link"},
    {"productivity.add-snippet", "Add Snippet", "text.badge.plus", open("Create"),
        "Create reusable text with optional placeholders",
        "snippet, text, template, expansion", "new snippet, add snippet"},
    {"productivity.import", "Import Productivity Data", "square.and.arrow.down", open("Import"),
        "Validate and merge a Dravlin quicklinks/snippets archive",
        "import, quicklinks, snippets, archive, backup", "import snippets, import links"},
    {"productivity.export", "Export Productivity Data", "square.and.arrow.up", open("Export"),
        "Create a checksummed portable quicklinks/snippets archive",
        "export, quicklinks, snippets, archive, backup", "export snippets, export links"},

    {"system.lock-screen", "Lock Screen", "lock.display", run(),
        "Lock the current macOS session",
        "system, lock, screen, security", "lock mac"},
    {"system.sleep", "Sleep Mac", "moon.zzz", run(),
        "Put this Mac to sleep",
        "system, sleep, power", "sleep"},
    {"system.display-sleep", "Sleep Displays", "display.trianglebadge.exclamationmark", run(),
        "Turn displays off without sleeping the Mac",
        "system, display, screen, sleep", "display sleep, screen off"},
    {"system.volume-up", "Volume Up", "speaker.wave.3", run(),
        "Increase output volume by 10%",
        "system, audio, sound, volume", "louder"},
    {"system.volume-down", "Volume Down", "speaker.wave.1", run(),
        "Decrease output volume by 10%",
        "system, audio, sound, volume", "quieter"},
    {"system.toggle-mute", "Toggle Mute", "speaker.slash", run(),
        "Toggle output audio mute",
        "system, audio, sound, mute", "mute, unmute"},
    {"system.hide-others", "Hide Other Applications", "rectangle.on.rectangle.slash", run(),
        "Keep the current app visible and hide the rest",
        "system, apps, hide, focus", "hide others"},
    {"system.open-downloads", "Open Downloads", "arrow.down.circle", open(),
        {},
        "system, finder, folder, downloads", "downloads"},
    {"system.open-documents", "Open Documents", "doc", open(),
        {},
        "system, finder, folder, documents", "documents"},
    {"system.open-desktop", "Open Desktop", "desktopcomputer", open(),
        {},
        "system, finder, folder, desktop", "desktop"},

    {"window.left-half", "Window: Left Half", "rectangle.lefthalf.inset.filled", run("Apply"),
        "Move the active window to the left half of its display",
        "window, layout, left, half", "left half, window left", accessibility},
    {"window.right-half", "Window: Right Half", "rectangle.righthalf.inset.filled", run("Apply"),
        "Move the active window to the right half of its display",
        "window, layout, right, half", "right half, window right", accessibility},
    {"window.top-half", "Window: Top Half", "rectangle.tophalf.inset.filled", run("Apply"),
        "Move the active window to the top half of its display",
        "window, layout, top, half", "top half", accessibility},
    {"window.bottom-half", "Window: Bottom Half", "rectangle.bottomhalf.inset.filled", run("Apply"),
        "Move the active window to the bottom half of its display",
        "window, layout, bottom, half", "bottom half", accessibility},
    {"window.maximize", "Window: Maximize", "rectangle.inset.filled", run("Apply"),
        "Fill the current display's visible workspace",
        "window, layout, maximize, full", "maximize window, full window", accessibility},
    {"window.center", "Window: Center", "rectangle.center.inset.filled", run("Apply"),
        "Center the active window with comfortable margins",
        "window, layout, center", "center window", accessibility},
    {"window.left-third", "Window: Left Third", "rectangle.split.3x1", run("Apply"),
        "Place the active window in the left third",
        "window, layout, left, third", "left third", accessibility},
    {"window.center-third", "Window: Center Third", "rectangle.split.3x1", run("Apply"),
        "Place the active window in the center third",
        "window, layout, center, third", "center third", accessibility},
    {"window.right-third", "Window: Right Third", "rectangle.split.3x1", run("Apply"),
        "Place the active window in the right third",
        "window, layout, right, third", "right third", accessibility},
    {"window.left-two-thirds", "Window: Left Two Thirds", "rectangle.split.3x1", run("Apply"),
        "Use two thirds of the display from the left",
        "window, layout, left, two thirds", "two thirds left", accessibility},
    {"window.right-two-thirds", "Window: Right Two Thirds", "rectangle.split.3x1", run("Apply"),
        "Use two thirds of the display from the right",
        "window, layout, right, two thirds", "two thirds right", accessibility},
    {"window.next-display", "Window: Move to Next Display", "display.2", run("Move"),
        "Preserve relative size and position on the next display",
        "window, display, monitor, next", "next display, move monitor", accessibility},
    {"window.previous-display", "Window: Move to Previous Display", "display.2", run("Move"),
        "Preserve relative size and position on the previous display",
        "window, display, monitor, previous", "previous display", accessibility},
    {"window.undo", "Undo Last Window Move", "arrow.uturn.backward", run("Undo"),
        "Restore the previous frame from this Dravlin session",
        "window, undo, restore", "undo window", accessibility},
    {"window.save-layout", "Save Current Window Layout", "rectangle.badge.plus", run("Save"),
        "Capture this window's relative frame and display",
        "window, layout, save, capture", "save window layout, capture layout", accessibility},
    {"window.open-accessibility", "Window Management Permission", "accessibility", open("Open Settings"),
        "Open macOS Accessibility privacy settings",
        "window, permission, accessibility, privacy", "window permission"},

    {"extensions.manage", "Manage Extensions", "shippingbox", open(),
        "Review installed extensions, status, and local import",
        "extension, manage, import, enable, disable", "extensions, extension manager"},
    {"extensions.open-folder", "Open Extensions Folder", "folder.badge.gearshape", open(),
        "Open the local folder for Dravlin extension manifests and scripts",
        "extension, script, folder, developer", "extensions folder, scripts folder"},
    {"extensions.reload", "Reload Extensions", "arrow.clockwise", run("Reload"),
        "Rescan bounded local extension manifests",
        "extension, script, reload, refresh", "refresh extensions"},
    {"extensions.clear-quarantine", "Clear Extension Quarantine", "shield.slash", run("Clear"),
        "Re-enable extensions temporarily disabled after repeated failures",
        "extension, quarantine, failure, reset", "reset extensions"},

    {"launcher.quit", "Quit Dravlin", "power", run("Run", "↩"),
        {},
        "exit, close", "quit"},
};
// clang-format on

std::optional<QString> unlessEmpty(QUtf8StringView text)
{
    return text.isEmpty() ? std::nullopt : std::optional(text.toString());
}

CommandDescriptor descriptor(const Row& row)
{
    const auto& [id, title, keyboardHint] = row.action;
    return {{row.id.toString()}, row.title.toString(), unlessEmpty(row.subtitle), row.iconName.toString(),
        row.keywords.toString().split(u", "_s), row.aliases.toString().split(u", "_s),
        {{id.toString(), title.toString(), unlessEmpty(keyboardHint)}}, {row.permission}, {}};
}

}

const QList<CommandDescriptor>& BuiltinCommands::prototype()
{
    static const QList<CommandDescriptor> commands = [] {
        QList<CommandDescriptor> made;
        for (const Row& row : rows)
            made.append(descriptor(row));
        return made;
    }();
    return commands;
}
