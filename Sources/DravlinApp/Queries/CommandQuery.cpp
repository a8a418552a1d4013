#include "Queries/LauncherSources.h"

#include "Commands/CommandRegistry.h"
#include "Commands/LauncherCommandMatcher.h"
#include "Documents/WorkflowStore.h"
#include "Launcher/LauncherSearch.h"
#include "Launcher/SourceAnswer.h"
#include "Launcher/Unavailable.h"
#include "Queries/InvocationArgument.h"
#include "Workflows/WorkflowLauncherCommands.h"

using namespace Qt::StringLiterals;
using Scope = LauncherQueryScope;

namespace {

// The scopes that list one family of commands, and how its identifiers begin.
constexpr std::pair<Scope, QLatin1StringView> families[] = {
    {Scope::system, "system."_L1},
    {Scope::windows, "window."_L1},
    {Scope::notes, "notes."_L1},
    {Scope::ai, "ai."_L1},
    {Scope::workflows, "workflow."_L1},
    {Scope::calendar, "calendar."_L1},
    {Scope::contacts, "contacts."_L1},
};

// Empty for all commands; nothing where the search lists none.
std::optional<QLatin1StringView> listedFamily(const LauncherSearch& search)
{
    for (const auto& [scope, family] : families) {
        if (scope == search.route.scope)
            return family;
    }
    return search.asksFor(Scope::commands) ? std::optional(QLatin1StringView()) : std::nullopt;
}

QList<CommandDescriptor> runsOf(const std::shared_ptr<WorkflowStore>& store)
{
    QList<CommandDescriptor> commands;
    if (store)
        std::ranges::transform(store->list(), std::back_inserter(commands), WorkflowLauncherCommands::descriptor);
    return commands;
}

}

SourceQuery commandQuery(const LauncherSearch& search, const LauncherServices& services)
{
    const auto family = listedFamily(search);
    if (!family)
        return {};
    return [route = search.route, letters = search.letters(), family = *family, builtin = services.commands,
               store = services.workflowStore](std::stop_token) {
        constexpr int offset = 80;
        SourceAnswer answer;
        if (!store && route.scope == Scope::workflows)
            answer.notice = Unavailable::workflows;
        for (const CommandDescriptor& command : builtin->inOrder() + runsOf(store)) {
            if (!command.id.rawValue.startsWith(family))
                continue;
            if (const auto score = LauncherCommandMatcher::score(route, command, letters))
                answer.results.append(
                    {CommandRequest{command, invocationArgument(route, command.id)}, *score + offset});
        }
        return answer;
    };
}
