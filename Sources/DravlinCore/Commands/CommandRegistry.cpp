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
    m_commands.insert(command.id, command);
}

void CommandRegistry::unregister(const CommandID& id)
{
    const std::lock_guard lock(m_mutex);
    m_commands.remove(id);
}

std::optional<CommandDescriptor> CommandRegistry::descriptor(const CommandID& id) const
{
    const std::lock_guard lock(m_mutex);
    const auto found = m_commands.constFind(id);
    return found == m_commands.constEnd() ? std::nullopt : std::optional(*found);
}

QList<CommandDescriptor> CommandRegistry::allDescriptors() const
{
    QList<CommandDescriptor> all;
    {
        const std::lock_guard lock(m_mutex);
        all = m_commands.values();
    }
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
