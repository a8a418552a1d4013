#include "Commands/LauncherQueryRouter.h"

#include "Ranking/QueryNormalizer.h"
#include "Text/ASCIISigns.h"
#include "Text/CanonicalText.h"
#include "Text/Characters.h"

using namespace Qt::StringLiterals;

namespace {

using Scope = LauncherQueryScope;

struct ScopePrefixes {
    std::initializer_list<QLatin1StringView> prefixes; // in lower case
    Scope scope;
    QLatin1StringView directCommand = {};
};

constexpr ScopePrefixes scopePrefixes[] = {
    {{">"_L1}, Scope::commands},
    {{"="_L1}, Scope::calculator},
    {{"clip:"_L1, "clipboard:"_L1}, Scope::clipboard},
    {{"app:"_L1, "apps:"_L1}, Scope::applications},
    {{"file:"_L1, "files:"_L1}, Scope::files},
    {{"cmd:"_L1, "command:"_L1, "commands:"_L1}, Scope::commands},
    {{"link:"_L1, "links:"_L1, "ql:"_L1}, Scope::quicklinks},
    {{"snip:"_L1, "snippet:"_L1, "snippets:"_L1}, Scope::snippets},
    {{"calc:"_L1, "calculator:"_L1}, Scope::calculator},
    {{"sys:"_L1, "system:"_L1}, Scope::system},
    {{"dev:"_L1, "util:"_L1, "utility:"_L1}, Scope::utilities},
    {{"win:"_L1, "window:"_L1, "windows:"_L1}, Scope::windows},
    {{"note:"_L1, "notes:"_L1}, Scope::notes},
    {{"setting:"_L1, "settings:"_L1, "prefs:"_L1}, Scope::settings},
    {{"ext:"_L1, "extension:"_L1, "extensions:"_L1, "script:"_L1, "scripts:"_L1}, Scope::extensions},
    {{"ai:"_L1}, Scope::ai},
    {{"workflow:"_L1, "workflows:"_L1, "macro:"_L1, "macros:"_L1}, Scope::workflows},
    {{"calendar:"_L1, "cal:"_L1, "events:"_L1}, Scope::calendar, "calendar.open"_L1},
    {{"contact:"_L1, "contacts:"_L1, "people:"_L1}, Scope::contacts, "contacts.open"_L1},
    {{"ask:"_L1}, Scope::ai, "ai.ask"_L1},
    {{"translate:"_L1}, Scope::ai, "ai.translate"_L1},
    {{"dictate:"_L1, "dictation:"_L1}, Scope::ai, "ai.dictate"_L1},
    {{"screen:"_L1, "screen-context:"_L1}, Scope::ai, "ai.screen-context"_L1},
};
constexpr qsizetype longerThanPrefixes = 32; // people paste whole documents behind them

}

LauncherQueryRoute::LauncherQueryRoute(
    const QString& typed, const QString& search, LauncherQueryScope family, const std::optional<CommandID>& command)
    : rawValue(typed), searchText(search), normalizedSearchText(QueryNormalizer::normalize(search)), scope(family),
      directCommandID(command)
{
}

bool LauncherQueryRoute::includes(LauncherQueryScope family) const { return scope == Scope::all || scope == family; }

LauncherQueryRoute LauncherQueryRouter::route(const QString& typed)
{
    const QString trimmed = typed.trimmed();
    const QString lowered = CanonicalText::lowerCased(withASCIISigns(trimmed.left(longerThanPrefixes)));
    for (const auto& [prefixes, scope, directCommand] : scopePrefixes) {
        for (const QLatin1StringView prefix : prefixes) {
            if (!lowered.startsWith(prefix) || !Characters::isBoundary(lowered, prefix.size()))
                continue;
            const QString search = Characters::withoutFirst(trimmed, prefix.size()).trimmed();
            return {
                typed, search, scope, directCommand.isEmpty() ? std::nullopt : std::optional(CommandID{directCommand})};
        }
    }
    return {typed, trimmed, Scope::all};
}
