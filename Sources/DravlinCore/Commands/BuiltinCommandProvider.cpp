#include "Commands/BuiltinCommandProvider.h"

void BuiltinCommandProvider::search(
    const SearchQuery& query, const SearchContext& context, const Receiver& receive, std::stop_token stop) const
{
    const QList<SearchResult> results = m_registry->search(query, context.limit);
    if (!stop.stop_requested())
        receive({providerID, results, true});
}
