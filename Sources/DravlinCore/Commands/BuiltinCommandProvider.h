#pragma once

#include "Commands/CommandRegistry.h"

#include <memory>

// Answers every search with one batch from the registry. Only tests call it: the launcher asks
// the registry itself.
class BuiltinCommandProvider : public SearchProvider {
public:
    static constexpr QLatin1StringView providerID{"builtin.commands"};

    explicit BuiltinCommandProvider(std::shared_ptr<const CommandRegistry> registry) : m_registry(std::move(registry))
    {
    }

    QString id() const override { return providerID; }
    std::set<SearchQueryKind> supportedQueryKinds() const override
    {
        return {SearchQueryKind::command, SearchQueryKind::text};
    }
    void search(const SearchQuery& query, const SearchContext& context, const Receiver& receive,
        std::stop_token stop) const override;
    QList<CommandActionDescriptor> actions(const SearchResult& result) const override { return result.command.actions; }

private:
    std::shared_ptr<const CommandRegistry> m_registry;
};
