#include "Launcher/UnifiedLauncherModel.h"

#include "FileSearch/FileSearchLocationStore.h"
#include "FileSearch/FileSearchProvider.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

void UnifiedLauncherModel::addFileSearchRoots(const QStringList& folders)
{
    QStringList names;
    for (const QString& folder : folders)
        names.append(QFileInfo(folder).fileName());
    setStatusMessage("Indexing "_L1 + names.join(", "_L1) + u'…');

    const auto work = [folders, provider = m_sources.files](std::stop_token) {
        FileSearchLocationStore store;
        const auto added =
            std::count_if(folders.begin(), folders.end(), [&](const QString& folder) { return store.add(folder); });
        if (added > 0)
            provider->rebuildIndex();
        return added > 0;
    };
    const auto report = [this, folders, typed = m_query](std::future<bool> added) {
        QString message;
        try {
            message = added.get()    ? u"Search location added"_s
                : folders.size() > 1 ? u"Those search locations are already available"_s
                                     : u"That search location is already available"_s;
        } catch (const std::exception& error) {
            qWarning("A search location wasn't stored: %s", error.what());
            message = u"The search location could not be added."_s;
        }
        if (m_query == typed)
            setScopePrefix(u"file: "_s);
        else // the user has gone on meanwhile
            refresh();
        setStatusMessage(message);
    };
    Background::run(this, Background::Kind::longWait, work, report).letFinish();
}

void UnifiedLauncherModel::refreshFileIndex()
{
    setStatusMessage(u"Refreshing file index…"_s);
    const auto work = [provider = m_sources.files](std::stop_token) { provider->rebuildIndex(); };
    const auto report = [this](std::future<void>) {
        refresh();
        setStatusMessage(u"File index refreshed"_s);
    };
    Background::run(this, Background::Kind::longWait, work, report).letFinish();
}
