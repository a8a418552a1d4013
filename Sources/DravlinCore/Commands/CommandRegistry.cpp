#include "Commands/CommandRegistry.h"

#include "Commands/BuiltinCommandProvider.h"
#include "Text/CanonicalText.h"
#include "Text/NaturalOrder.h"

namespace {

bool comesBefore(const CommandDescriptor& left, const CommandDescriptor& right)
{
    const auto order = NaturalOrder::compare(left.title, right.title);
    return order != 0 ? order < 0 : left.id < right.id;
}

std::optional<int> score(const CommandDescriptor& command, const QString& query)
{
    const auto is = [&](const QString& text) { return QueryNormalizer::normalize(text) == query; };
    const auto starts = [&](const QString& text) {
        return CanonicalText::startsWith(QueryNormalizer::normalize(text), query);
    };
    const auto contains = [&](const QString& text) {
        return CanonicalText::contains(QueryNormalizer::normalize(text), query);
    };
    const auto any = [](const QStringList& texts, const auto& fits) {
        return std::any_of(texts.begin(), texts.end(), fits);
    };

    if (query.isEmpty())
        return 100;
    if (is(command.title) || any(command.aliases, is))
        return 1000;
    if (starts(command.title))
        return 850;
    if (any(command.aliases, starts))
        return 800;
    if (contains(command.title))
        return 700;
    if (any(command.keywords, is))
        return 650;
    if (any(command.keywords, contains))
        return 550;
    if (contains(command.subtitle.value_or(QString())))
        return 400;
    return std::nullopt;
}

}

CommandRegistry::CommandRegistry(const QList<CommandDescriptor>& commands)
{
    for (const CommandDescriptor& command : commands)
        registerCommand(command);
}

void CommandRegistry::registerCommand(const CommandDescriptor& command)
{
    const std::lock_guard lock(m_mutex);
    const auto known = std::ranges::find(m_commands, command.id, &CommandDescriptor::id);
    if (known == m_commands.end())
        m_commands.append(command);
    else
        *known = command;
}

void CommandRegistry::unregister(const CommandID& id)
{
    const std::lock_guard lock(m_mutex);
    m_commands.removeIf([&](const CommandDescriptor& command) { return command.id == id; });
}

std::optional<CommandDescriptor> CommandRegistry::descriptor(const CommandID& id) const
{
    const QList<CommandDescriptor> commands = inOrder();
    const auto found = std::ranges::find(commands, id, &CommandDescriptor::id);
    return found == commands.end() ? std::nullopt : std::optional(*found);
}

QList<CommandDescriptor> CommandRegistry::inOrder() const
{
    const std::lock_guard lock(m_mutex);
    return m_commands;
}

QList<CommandDescriptor> CommandRegistry::allDescriptors() const
{
    QList<CommandDescriptor> all = inOrder();
    std::sort(all.begin(), all.end(), comesBefore);
    return all;
}

QList<SearchResult> CommandRegistry::search(const SearchQuery& query, int limit) const
{
    QList<SearchResult> results;
    for (const CommandDescriptor& command : allDescriptors()) {
        if (const auto relevance = score(command, query.normalizedValue))
            results.append({BuiltinCommandProvider::providerID, command, *relevance});
    }
    std::stable_sort(results.begin(), results.end(),
        [](const SearchResult& left, const SearchResult& right) { return left.score > right.score; });
    return results.first(std::min<qsizetype>(std::max(limit, 1), results.size()));
}
