#include "Launcher/UnifiedLauncherModel.h"

#include "Documents/WorkspaceStore.h"
#include "Launcher/LauncherSearch.h"
#include "Launcher/ResultMerging.h"

using namespace std::chrono_literals;

namespace {

constexpr int lastPage = 9;
constexpr std::chrono::milliseconds whileTyping = 2s; // nobody reads then

qsizetype resultLimit(const LauncherQueryRoute& route, int page)
{
    return std::min<qsizetype>(
        page * 50 + (route.normalizedSearchText.isEmpty() ? 24 : 60), LauncherSearch::maximumLimit);
}

}

UnifiedLauncherModel::UnifiedLauncherModel(const LauncherServices& services, std::span<const LauncherSource> sources)
    : m_services(services), m_sources(sources.begin(), sources.end()),
      m_preferences(std::make_unique<WorkspacePreferences>(
          services.workspaceStore ? services.workspaceStore->snapshot().preferences : WorkspacePreferences())),
      m_answers(std::make_unique<SourceAnswers>()), m_results(std::make_unique<QList<UnifiedLauncherResult>>())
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
        if (m_search && !m_answers->empty())
            publish(); // with what there is, and runs the held keys
    });
    prepare(m_unreadStands, {}, [this] { m_unread.reset(); });
}

UnifiedLauncherModel::~UnifiedLauncherModel() = default;

void UnifiedLauncherModel::setWorkspacePreferences(const WorkspacePreferences& preferences)
{
    if (preferences == *m_preferences)
        return;
    *m_preferences = preferences;
    Q_EMIT preferencesChanged();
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

bool UnifiedLauncherModel::leadTo(const QString& prefix, const Occasion& asked)
{
    const bool isStillThere = isStillAt(asked);
    if (isStillThere)
        setScopePrefix(prefix);
    else
        refresh();
    return isStillThere;
}

LauncherQueryScope UnifiedLauncherModel::scope() const
{
    constexpr qsizetype beginning = 64; // it tells the scope; a whole document may follow
    return LauncherQueryRouter::route(m_query.trimmed().left(beginning)).scope;
}

void UnifiedLauncherModel::resetForPresentation(const std::optional<QString>& targetBundleIdentifier)
{
    m_targetBundleIdentifier = targetBundleIdentifier;
    m_selection = {};
    endOccasion();
    setScopePrefix({});
}

void UnifiedLauncherModel::setSeen(bool isSeen)
{
    const bool wasSeen = std::exchange(m_isSeen, isSeen);
    if (m_isSeen) {
        if (!wasSeen)
            showUnread();
        return;
    }
    m_unreadStands.stop();
    if (m_unread && isStillAt(m_unread->asked))
        m_unread.reset();
    endOccasion();
}

void UnifiedLauncherModel::showUnread()
{
    if (!m_unread)
        return;
    showStatus(m_unread->message);
    if (m_isSeen) // and whoever waits for it reads it at a glance
        m_unreadStands.start(isStillAt(m_unread->asked) ? 500ms : whileTyping);
}

void UnifiedLauncherModel::endOccasion()
{
    forgetHeldKeys();
    m_occasion.request_stop();
    m_occasion = {};
}

void UnifiedLauncherModel::refresh()
{
    if (m_isComplete && !m_search) // present() has listed an answer, which no source would give again
        return;
    stopSearch();
    search();
}

void UnifiedLauncherModel::askAgain(LauncherSource source)
{
    const auto known = std::ranges::find(m_sources, source);
    if (m_search && known != m_sources.end())
        ask(std::size_t(known - m_sources.begin()));
}

void UnifiedLauncherModel::loadMore()
{
    if (!m_canLoadMore || m_isLoading) // else it was meant for the rows that are being replaced
        return;
    m_page = std::min(m_page + 1, lastPage);
    refresh();
}

std::optional<QString> UnifiedLauncherModel::notice() const
{
    for (const auto& [source, answer] : *m_answers) {
        if (answer.notice)
            return answer.notice;
    }
    return std::nullopt;
}

void UnifiedLauncherModel::setStatusMessage(const std::optional<QString>& message)
{
    if (message)
        m_unread.reset(); // it was about an earlier action
    showStatus(message);
}

void UnifiedLauncherModel::showStatus(const std::optional<QString>& message)
{
    m_statusMessage = message;
    Q_EMIT stateChanged();
}

void UnifiedLauncherModel::leaveWord(const Occasion& asked, const QString& message)
{
    m_unread = {asked, message};
    showUnread();
}

void UnifiedLauncherModel::takeBackWord(const QString& message)
{
    if (m_unread && m_unread->message == message)
        m_unread.reset();
}

bool UnifiedLauncherModel::present(
    const Occasion& asked, const QList<UnifiedLauncherResult>& results, const QString& message)
{
    if (!isStillAt(asked))
        return false;
    stopSearch(); // or a slow source would put the former rows back
    m_isLoading = false;
    m_isComplete = true;
    m_canLoadMore = false;
    forgetHeldKeys();
    *m_results = results;
    m_listsQuery = true;
    m_selection = {};
    m_selection.keepValid(*m_results);
    Q_EMIT resultsChanged();
    Q_EMIT selectionChanged();
    setStatusMessage(message);
    return true;
}

void UnifiedLauncherModel::setProcessingResultID(const std::optional<QString>& resultID)
{
    m_processingResultID = resultID;
    Q_EMIT stateChanged();
}

bool UnifiedLauncherModel::beginOpening(const QString& resultID)
{
    if (m_openingResultIDs.contains(resultID))
        return false;
    m_openingResultIDs.insert(resultID);
    Q_EMIT stateChanged();
    return true;
}

void UnifiedLauncherModel::endOpening(const QString& resultID)
{
    m_openingResultIDs.remove(resultID);
    Q_EMIT stateChanged();
}

void UnifiedLauncherModel::select(const QString& resultID)
{
    m_selection = {resultID, true};
    if (m_isComplete) // else the row may still come
        m_selection.keepValid(*m_results);
    Q_EMIT selectionChanged();
}

void UnifiedLauncherModel::moveSelection(int offset)
{
    m_heldSteps += offset;
    awaitResults();
}

void UnifiedLauncherModel::withSelectedResult(const std::function<void(const UnifiedLauncherResult&)>& act)
{
    m_heldAction = act;
    awaitResults();
}

void UnifiedLauncherModel::awaitResults()
{
    if (m_typingPause.isActive())
        refresh();
    if (m_isComplete || !m_patience.isActive())
        runHeldKeys();
}

void UnifiedLauncherModel::runHeldKeys()
{
    if (!m_listsQuery)
        return;
    if (const int steps = std::exchange(m_heldSteps, 0); steps != 0) {
        m_selection.move(*m_results, steps);
        Q_EMIT selectionChanged();
    }
    const UnifiedLauncherResult* const selected = selectedResult();
    if (!selected && !m_isComplete)
        return; // a slow source may still find something
    const auto act = std::exchange(m_heldAction, nullptr);
    if (act && selected)
        act(UnifiedLauncherResult(*selected)); // a copy, since it may change the list
}

void UnifiedLauncherModel::forgetHeldKeys()
{
    m_heldSteps = 0;
    m_heldAction = nullptr;
}

void UnifiedLauncherModel::setQuery(const QString& query)
{
    if (!query.startsWith(m_query))
        endOccasion();
    m_query = query;
    m_page = 0;
    m_answers->clear();
    m_isComplete = false;
    m_listsQuery = false;
    forgetHeldKeys();
}

void UnifiedLauncherModel::stopSearch()
{
    m_typingPause.stop();
    m_publishing.stop();
    m_search.reset();
    m_awaited.clear();
    for (auto& [source, run] : m_runs)
        run.stop.request_stop();
    m_isLoading = true; // the next one follows
    if (m_unread && m_isSeen)
        m_unreadStands.start(whileTyping);
    else
        showStatus({});
}

void UnifiedLauncherModel::search()
{
    const LauncherQueryRoute route = LauncherQueryRouter::route(m_query);
    m_search = std::make_unique<LauncherSearch>(
        LauncherSearch{route, resultLimit(route, m_page), *m_preferences, currentDate(), m_targetBundleIdentifier});
    if (!m_isComplete)
        m_patience.start();
    for (std::size_t source = 0; source < m_sources.size(); ++source)
        ask(source);
    if (m_awaited.empty())
        publish();
}

void UnifiedLauncherModel::ask(std::size_t source)
{
    if (SourceQuery query = m_sources[source](*m_search, m_services)) {
        m_awaited[source] = std::move(query);
        run(source);
    }
}

// A source that hangs would take one thread after the other. So the next query waits until the former one has ended.
void UnifiedLauncherModel::run(std::size_t source)
{
    if (const auto former = m_runs.find(source); former != m_runs.end()) {
        former->second.stop.request_stop();
        return;
    }
    const std::stop_source stop;
    const auto work = [query = m_awaited.at(source), stop](std::stop_token end) {
        const std::stop_callback relay(end, [stop]() mutable { stop.request_stop(); });
        return stop.stop_requested() ? SourceAnswer() : query(stop.get_token());
    };
    const auto finish = [this, source](std::future<SourceAnswer> answer) {
        const bool isStale = m_runs.extract(source).mapped().stop.stop_requested();
        if (!m_awaited.contains(source))
            return;
        if (isStale)
            return run(source);
        m_awaited.erase(source);
        take(source, std::move(answer));
    };
    m_runs.emplace(source, Run{stop, Background::run(this, Background::Kind::computation, work, finish)});
}

void UnifiedLauncherModel::take(std::size_t source, std::future<SourceAnswer> future)
{
    SourceAnswer& answer = (*m_answers)[source];
    const std::optional<QString> formerNotice = answer.notice;
    try {
        answer = future.get();
    } catch (const std::exception& error) { // the other sources still count
        answer = {};
        qWarning("A part of the search failed: %s", error.what());
    }
    const bool tellsOfAction = m_statusMessage && m_statusMessage != formerNotice;
    if (!tellsOfAction && m_statusMessage != answer.notice)
        showStatus(answer.notice);
    if (m_awaited.empty())
        publish();
    else if (!m_publishing.isActive())
        m_publishing.start();
}

void UnifiedLauncherModel::publish()
{
    m_publishing.stop();
    ResultPage page = mergeResults(*m_answers, m_search->limit, m_search->route.searchText);
    const auto formerResults = std::exchange(*m_results, std::move(page.results));
    m_listsQuery = true;
    const auto formerSelection = m_selection.resultID;
    m_selection.keepValid(*m_results, m_isComplete ? formerResults : QList<UnifiedLauncherResult>());
    if (std::exchange(m_listedPage, m_page) < m_page && m_search->isBrowsing())
        m_selection.goOn(*m_results, formerResults);

    const bool isFinished = m_awaited.empty();
    if (isFinished) {
        m_patience.stop(); // else the same list would be painted twice
        m_isLoading = false;
        m_isComplete = true;
        m_canLoadMore = page.hasMore && m_page < lastPage && m_search->limit < LauncherSearch::maximumLimit;
    }
    Q_EMIT resultsChanged();
    if (m_selection.resultID != formerSelection)
        Q_EMIT selectionChanged();
    if (isFinished)
        Q_EMIT stateChanged();
    if (isFinished || !m_patience.isActive())
        runHeldKeys();
}
