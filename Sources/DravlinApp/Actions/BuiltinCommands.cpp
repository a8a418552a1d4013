#include "Actions/BuiltinCommands.h"

#include "Actions/CommandTables.h"
#include "Commands/DravlinShortcutCatalog.h"

using namespace Qt::StringLiterals;

namespace {

std::optional<QString> unlessEmpty(QUtf8StringView text)
{
    return text.isEmpty() ? std::nullopt : std::optional(text.toString());
}

std::optional<QString> keysOf(const CommandEntry& entry)
{
    for (const DravlinShortcutDescriptor& shortcut : DravlinShortcutCatalog::all()) {
        const QString& command = shortcut.command.rawValue;
        if (command == entry.id || command == entry.id + ".hot-key"_L1)
            return shortcut.keys;
    }
    return unlessEmpty(entry.action.keys);
}

CommandDescriptor descriptor(const CommandEntry& entry)
{
    return {{entry.id}, entry.title.toString(), unlessEmpty(entry.subtitle), entry.symbol.toString(),
        entry.keywords.toString().split(u", "_s), entry.aliases.toString().split(u", "_s),
        {{entry.action.id.toString(), entry.action.title.toString(), keysOf(entry)}}, {entry.permission}, {}};
}

}

const QList<CommandDescriptor>& BuiltinCommands::prototype()
{
    static const QList<CommandDescriptor> commands = [] {
        QList<CommandDescriptor> made;
        for (const auto table : commandTables) {
            for (const CommandEntry& entry : table()) {
                if (!entry.title.isEmpty())
                    made.append(descriptor(entry));
            }
        }
        return made;
    }();
    return commands;
}
