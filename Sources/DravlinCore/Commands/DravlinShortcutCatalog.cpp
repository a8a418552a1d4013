#include "Commands/DravlinShortcutCatalog.h"

#include <algorithm>
#include <iterator>

using namespace Qt::StringLiterals;

const QList<DravlinShortcutDescriptor>& DravlinShortcutCatalog::all()
{
    using enum DravlinShortcutDescriptor::Scope;
    static const QList<DravlinShortcutDescriptor> shortcuts = {
        {u"global.launcher"_s, u"Open / Hide Launcher"_s, u"⌥ Space"_s, u"Open Dravlin from anywhere."_s, global},
        {u"global.dictation"_s, u"Dictation"_s, u"⌥⇧D"_s, u"Open on-device Dictation directly."_s, global,
            {u"ai.dictate"_s}},
        {u"global.workflows"_s, u"Workflows"_s, u"⌥⇧W"_s, u"Open the Workflow manager directly."_s, global,
            {u"workflow.manage"_s}},
        {u"global.ai-chat"_s, u"AI Chat"_s, u"⌥⇧C"_s, u"Open AI Chat directly."_s, global, {u"ai.chat"_s}},
        {u"global.ai-ask"_s, u"Ask AI"_s, u"⌥⇧A"_s, u"Open an explicit Ask AI prompt."_s, global, {u"ai.ask"_s}},
        {u"global.translate"_s, u"Translate"_s, u"⌥⇧T"_s,
            u"Open Translate; nothing is sent until Translate is pressed."_s, global, {u"ai.translate.hot-key"_s}},
        {u"global.screen"_s, u"Screen Context"_s, u"⌥⇧S"_s,
            u"Open reviewed Screen Context; capture remains explicit."_s, global, {u"ai.screen-context.hot-key"_s}},
        {u"global.calendar"_s, u"Calendar"_s, u"⌥⇧E"_s, u"Open Calendar integration; permission remains explicit."_s,
            global, {u"calendar.open"_s}},
        {u"global.contacts"_s, u"Contacts"_s, u"⌥⇧P"_s, u"Open Contacts integration; permission remains explicit."_s,
            global, {u"contacts.open"_s}},
        {u"global.updates"_s, u"Updates"_s, u"⌥⇧U"_s,
            u"Open Update Center; checking and downloading remain separate explicit actions."_s, global,
            {u"updates.open"_s}},
        {u"global.settings"_s, u"Settings"_s, u"⌥⇧,"_s, u"Open Dravlin Settings directly."_s, global,
            {u"launcher.open-settings"_s}},
        {u"global.shortcuts"_s, u"Shortcut Guide"_s, u"⌥⇧K"_s, u"Open the complete keyboard shortcut guide directly."_s,
            global, {u"launcher.open-shortcuts"_s}},
        {u"launcher.recent"_s, u"Recent"_s, u"⌘0"_s, u"Show the default recent view."_s, launcher},
        {u"launcher.clipboard"_s, u"Clipboard"_s, u"⌘1"_s, u"Jump to Clipboard search."_s, launcher},
        {u"launcher.apps"_s, u"Apps"_s, u"⌘2"_s, u"Jump to application search."_s, launcher},
        {u"launcher.files"_s, u"Files"_s, u"⌘3"_s, u"Jump to file search."_s, launcher},
        {u"launcher.quicklinks"_s, u"Quicklinks"_s, u"⌘4"_s, u"Jump to Quicklinks."_s, launcher},
        {u"launcher.snippets"_s, u"Snippets"_s, u"⌘5"_s, u"Jump to Snippets."_s, launcher},
        {u"launcher.calc"_s, u"Calculator"_s, u"⌘6"_s, u"Jump to Calculator / utilities."_s, launcher},
        {u"launcher.windows"_s, u"Windows"_s, u"⌘7"_s, u"Jump to window layouts."_s, launcher},
        {u"launcher.notes"_s, u"Notes"_s, u"⌘8"_s, u"Jump to Notes."_s, launcher},
        {u"launcher.settings"_s, u"Settings search"_s, u"⌘9"_s, u"Jump to searchable settings."_s, launcher},
        {u"launcher.ai"_s, u"AI"_s, u"⌘⇧A"_s, u"Jump to AI commands."_s, launcher},
        {u"launcher.workflows"_s, u"Workflows"_s, u"⌘⇧W"_s, u"Jump to Workflows without typing workflow:."_s, launcher},
        {u"launcher.calendar"_s, u"Calendar"_s, u"⌘⇧E"_s, u"Jump to Calendar without typing calendar:."_s, launcher},
        {u"launcher.contacts"_s, u"Contacts"_s, u"⌘⇧C"_s, u"Jump to Contacts without typing contacts:."_s, launcher},
        {u"launcher.extensions"_s, u"Extensions"_s, u"⌘⇧X"_s, u"Jump to Extensions."_s, launcher},
        {u"launcher.add-file-search-location"_s, u"Add File Search Location"_s, u"⌘⌥F"_s,
            u"Choose a folder or mounted volume for local Files search."_s, launcher,
            {u"launcher.add-search-folder"_s}},
        {u"action.primary"_s, u"Run / Paste / Open"_s, u"Return"_s, u"Run the selected primary action."_s, actions},
        {u"action.secondary"_s, u"Plain Text / File Paste"_s, u"⇧Return"_s,
            u"Use the selected alternate paste action where available."_s, actions},
        {u"action.copy"_s, u"Copy / Reveal"_s, u"⌘Return"_s, u"Copy or reveal the selected result where available."_s,
            actions},
        {u"action.pin"_s, u"Pin / Unpin"_s, u"⌘⇧P"_s, u"Toggle pinning for supported results."_s, actions},
        {u"action.favorite"_s, u"Favorite"_s, u"⌘⇧F"_s, u"Toggle favorite state for supported results."_s, actions},
        {u"action.delete"_s, u"Delete"_s, u"⌘⌫"_s,
            u"Delete the selected saved item with configured safety confirmation."_s, actions},
        {u"action.emoji"_s, u"Emoji & Symbols"_s, u"⌘E"_s, u"Open the desktop's character palette."_s, actions,
            {u"launcher.emoji-picker"_s}},
        {u"action.close"_s, u"Close Launcher"_s, u"Esc"_s, u"Dismiss Dravlin and return to the previous app."_s,
            actions},
    };
    return shortcuts;
}

QList<DravlinShortcutDescriptor> DravlinShortcutCatalog::descriptors(DravlinShortcutDescriptor::Scope scope)
{
    QList<DravlinShortcutDescriptor> found;
    std::copy_if(all().begin(), all().end(), std::back_inserter(found),
        [scope](const DravlinShortcutDescriptor& shortcut) { return shortcut.scope == scope; });
    return found;
}
