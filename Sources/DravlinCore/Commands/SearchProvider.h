#pragma once

#include "Commands/CommandDescriptor.h"
#include "Ranking/QueryNormalizer.h"

#include <algorithm>
#include <functional>
#include <stop_token>

enum class SearchQueryKind { command, text };

struct SearchQuery {
    SearchQuery(const QString& typed, SearchQueryKind asked)
        : rawValue(typed), normalizedValue(QueryNormalizer::normalize(typed)), kind(asked)
    {
    }
    bool operator==(const SearchQuery&) const = default;

    QString rawValue;
    QString normalizedValue;
    SearchQueryKind kind;
};

struct SearchContext {
    explicit SearchContext(int wanted) : limit(std::max(wanted, 1)) { }
    bool operator==(const SearchContext&) const = default;

    int limit; // the most results wanted
};

struct SearchResult {
    SearchResult(const QString& provider, const CommandDescriptor& found, int relevance)
        : id(provider + u':' + found.id.rawValue), providerID(provider), command(found), score(relevance)
    {
    }
    bool operator==(const SearchResult&) const = default;

    QString id;
    QString providerID;
    CommandDescriptor command;
    int score;
};

struct SearchBatch {
    QString providerID;
    QList<SearchResult> results;
    bool isFinal = false;

    bool operator==(const SearchBatch&) const = default;
};

// A source of commands, which any thread may call. Only tests do: the launcher's sources are the functions that
// LauncherSources.h lists.
class SearchProvider {
public:
    virtual ~SearchProvider() = default;

    virtual QString id() const = 0;
    virtual std::set<SearchQueryKind> supportedQueryKinds() const = 0;

    // Hands over each batch as it is found and returns behind the final one, or without it when stopped.
    using Receiver = std::function<void(const SearchBatch&)>;
    virtual void search(const SearchQuery& query, const SearchContext& context, const Receiver& receive,
        std::stop_token stop) const = 0;

    virtual QList<CommandActionDescriptor> actions(const SearchResult& result) const = 0;
};
