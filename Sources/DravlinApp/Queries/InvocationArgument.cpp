#include "Queries/InvocationArgument.h"

#include "Text/BoundedText.h"
#include "Text/Characters.h"
#include "Workspace/ContactsIntegrationPolicy.h"

using namespace Qt::StringLiterals;

namespace {

// The AI commands share a scope, so the prefix tells whom the text is for. Behind "ai:" it only finds one of them.
constexpr std::pair<QLatin1StringView, QLatin1StringView> aiPrefixes[] = {
    {"ask:"_L1, "ai.ask"_L1},
    {"translate:"_L1, "ai.translate"_L1},
    {"screen:"_L1, "ai.screen-context"_L1},
    {"screen-context:"_L1, "ai.screen-context"_L1},
};

}

std::optional<QString> invocationArgument(const LauncherQueryRoute& route, const CommandID& command)
{
    const QString text = route.searchText.trimmed();
    if (text.isEmpty())
        return std::nullopt;
    if (route.scope == LauncherQueryScope::calendar && command.rawValue == "calendar.open"_L1)
        return Characters::first(text, 512);
    if (route.scope == LauncherQueryScope::contacts && command.rawValue == "contacts.open"_L1)
        return boundedText(text, ContactsIntegrationPolicy::maximumQueryBytes);
    for (const auto& [prefix, id] : aiPrefixes) {
        if (command.rawValue == id && route.rawValue.trimmed().startsWith(prefix, Qt::CaseInsensitive))
            return text;
    }
    return std::nullopt;
}
