#include "Sources.h"

QList<ESource*> enabledSources(const char* extension)
{
    // Without a server there may still be a registry. It then lacks even the sources that every server brings along.
    ESourceRegistry* const registry = e_source_registry_new_sync(nullptr, nullptr);
    if (!registry || !e_source_registry_list_sources(registry, nullptr))
        throw Error(SourceError::noServer);

    QList<ESource*> sources;
    for (const GList* link = e_source_registry_list_enabled(registry, extension); link; link = link->next)
        sources.append(static_cast<ESource*>(link->data));
    return sources;
}
