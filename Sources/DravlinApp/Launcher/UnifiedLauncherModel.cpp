#include "Launcher/UnifiedLauncherModel.h"

#include "Base/Overloaded.h"
#include "FileSearch/FileSearchProvider.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr int lastPage = 9;

qsizetype resultLimit(const LauncherQueryRoute& route, int page)
{
    return std::min<qsizetype>(
        page * 50 + (route.normalizedSearchText.isEmpty() ? 24 : 60), LauncherSearch::maximumLimit);
}

}

UnifiedLauncherModel::UnifiedLauncherModel(std::shared_ptr<ClipboardStorage> storage,
    const QList<CommandDescriptor>& commands, const WorkspacePreferences& preferences)
    : m_preferences(preferences), m_sources{storage, std::make_shared<ApplicationCatalog>(),
                                      std::make_shared<FileSearchProvider>(), commands},
      m_pictures(storage)
{
    const auto prepare = [this](QTimer& timer, std::chrono::milliseconds interval, auto act) {
        timer.setSingleShot(true);
        timer.setInterval(interval);
        timer.setTimerType(Qt::PreciseTimer);
        connect(&timer, &QTimer::timeout, this, act);
    };
    prepare(m_typingPause, 55ms, &UnifiedLauncherModel::search);
    prepare(m_publishing, 12ms, &UnifiedLauncherModel::publish);
    prepare(m_patience, 150ms, [this] {
        if (!m_answers.empty())
            publish(); // with what there is, and runs the held action
    });
    connect(&m_pictures, &LauncherPictures::changed, this, &UnifiedLauncherModel::picturesChanged);
    m_sources.files->primeIndex();
    // Else the first keystroke would wait until all desktop entries are read.
    Background::run(
        this, Background::Kind::computation,
        [catalog = m_sources.applications](std::stop_token) { catalog->allApplications(); }, [](std::future<void>) {})
        .letFinish();
}

void UnifiedLauncherModel::type(const QString& query)
{
    setQuery(query);
    m_selection.wasUserMoved = false;
    stopSearch();
    m_typingPause.start();
}

void UnifiedLauncherModel::setScopePrefix(const QString& prefix)
{
    setQuery(prefix);
    Q_EMIT queryChanged();
    refresh();
}

bool UnifiedLauncherModel::isFileScope() const
{
    return LauncherQueryRouter::route(m_query).scope == LauncherQueryScope::files;
}

void UnifiedLauncherModel::resetForPresentation()
{
    m_selection = {};
    setScopePrefix({});
}

void UnifiedLauncherModel::refresh()
{
    stopSearch();
    search();
}

void UnifiedLauncherModel::loadMore()
{
    if (!m_canLoadMore || m_isLoading) // else it was meant for the rows that are being replaced
        return;
    m_page = std::min(m_page + 1, lastPage);
    refresh();
}

void UnifiedLauncherModel::setStatusMessage(const std::optional<QString>& message)
{
    m_statusMessage = message;
    Q_EMIT stateChanged();
}

void UnifiedLauncherModel::select(const QString& resultID)
{
    m_selection = {resultID, true};
    Q_EMIT selectionChanged();
}

void UnifiedLauncherModel::moveSelection(int offset)
{
    m_selection.move(m_results, offset);
    Q_EMIT selectionChanged();
}

void UnifiedLauncherModel::withSelectedResult(const std::function<void(const UnifiedLauncherResult&)>& act)
{
    m_heldAction = act;
    if (m_isComplete)
        return runHeldAction();
    m_patience.start();
    if (m_typingPause.isActive())
        refresh();
}

void UnifiedLauncherModel::runHeldAction()
{
    const UnifiedLauncherResult* const selected = selectedResult();
    if (!selected && !m_isComplete)
        return; // a slow source may still find something
    const auto act = std::exchange(m_heldAction, nullptr);
    if (act && selected)
        act(UnifiedLauncherResult(*selected)); // a copy, since it may change the list
}

void UnifiedLauncherModel::setQuery(const QString& query)
{
    m_query = query;
    m_page = 0;
    m_answers.clear();
    m_isComplete = false;
    m_heldAction = nullptr;
}

void UnifiedLauncherModel::stopSearch()
{
    m_typingPause.stop();
    m_publishing.stop();
    m_tasks.clear();
    m_isLoading = true; // the next one follows
    setStatusMessage({});
}

void UnifiedLauncherModel::search()
{
    const LauncherQueryRoute route = LauncherQueryRouter::route(m_query);
    m_search = LauncherSearch{route, resultLimit(route, m_page), m_preferences};
    const auto queries = sourceQueries(*m_search, m_sources);
    m_awaitedAnswers = queries.size();
    for (const auto& [source, query] : queries) {
        m_tasks.push_back(Background::run(this, Background::Kind::computation, query,
            [this, source = source](std::future<SourceAnswer> answer) { take(source, std::move(answer)); }));
    }
    if (queries.empty())
        publish();
}

void UnifiedLauncherModel::take(ResultSource source, std::future<SourceAnswer> future)
{
    SourceAnswer& answer = m_answers[source];
    try {
        answer = future.get();
    } catch (const std::exception& error) { // the other sources still count
        answer = {};
        qWarning("A part of the search failed: %s", error.what());
    }
    const auto usageBoost = Overloaded{
        [this](const ApplicationSearchMatch& match) {
            return m_applicationUsage.scoreBoost(match.application.id, m_search->now);
        },
        [this](const FileSearchMatch& match) { return m_fileUsage.scoreBoost(match.item.path, m_search->now); },
        [](const auto&) { return 0; },
    };
    for (UnifiedLauncherResult& result : answer.results)
        result.score += std::visit(usageBoost, result.found);
    if (--m_awaitedAnswers == 0)
        publish();
    else if (!m_publishing.isActive())
        m_publishing.start();
}

void UnifiedLauncherModel::publish()
{
    m_publishing.stop();
    const qsizetype limit = m_search->limit;
    const auto clipboard = m_answers.find(ResultSource::clipboard);
    const bool isHistory = m_search->isBrowsing() && clipboard != m_answers.end();
    m_results = mergeResults(m_answers, isHistory ? std::max(limit, clipboard->second.results.size()) : limit);
    const auto formerSelection = m_selection.resultID;
    m_selection.keepValid(m_results);

    const bool isFinished = m_awaitedAnswers == 0;
    if (isFinished) {
        m_isLoading = false;
        m_isComplete = true;
        m_canLoadMore = m_page < lastPage && limit < LauncherSearch::maximumLimit
            && (isHistory ? clipboard->second.hasMore : m_results.size() >= limit);
    }
    Q_EMIT resultsChanged();
    if (m_selection.resultID != formerSelection)
        Q_EMIT selectionChanged();
    if (isFinished)
        Q_EMIT stateChanged();
    m_pictures.load(m_results);
    if (isFinished || !m_patience.isActive())
        runHeldAction();
}
