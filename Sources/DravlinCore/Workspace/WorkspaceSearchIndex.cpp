#include "Workspace/WorkspaceSearchIndex.h"

#include "Ranking/KeepBest.h"
#include "Text/NaturalOrder.h"
#include "Workspace/SettingsCatalog.h"
#include "Workspace/WorkspaceDocument.h"

namespace {

template <typename Entries, typename Bonus>
auto find(const Entries& entries, const WorkspaceQuery& query, Bonus bonus)
{
    QList<ScoredRecord<decltype(entries.first().record)>> found;
    for (const auto& [record, texts] : entries) {
        if (const auto score = texts.score(query))
            found.append({&record, *score + bonus(record)});
    }
    return found;
}

template <typename Match, typename Record, typename Order>
QList<Match> best(QList<ScoredRecord<Record>> found, int limit, Order order)
{
    keepBest(found, std::clamp(limit, 1, 200), order);
    QList<Match> matches;
    for (const auto& [record, score] : found)
        matches.append({*record, score});
    return matches;
}

// Every theme is found by "dark theme", and the selected one would win. What was asked for is the dark one.
void putNamedChoicesFirst(QList<ScoredRecord<SettingEntry>>& settings, const QStringList& words)
{
    const auto isNamed = [&](const auto& setting) { return words.contains(setting.record->valueWord); };
    for (auto& choice : settings) {
        for (const auto& other : std::as_const(settings)) {
            const bool isSibling = choice.record->action.index() == other.record->action.index();
            if (isSibling && isNamed(choice) && !isNamed(other))
                choice.score = std::max(choice.score, other.score + 1);
        }
    }
}

}

WorkspaceSearchIndex::WorkspaceSearchIndex(const WorkspaceDocument& document)
{
    for (const LocalNote& note : document.notes)
        m_notes.append({note, WorkspaceSearchTexts::ofNote(note.title, note.body, note.tags)});
    for (const SettingEntry& setting : SettingsCatalog::entries(document.preferences)) {
        m_settings.append({setting,
            WorkspaceSearchTexts::ofSetting(setting.title, setting.subtitle, setting.aliases, setting.keywords)});
    }
}

QList<NoteMatch> WorkspaceSearchIndex::notes(const QString& query, int limit) const
{
    const Date yesterday = currentDate() - std::chrono::days(1);
    const auto found = find(m_notes, WorkspaceQuery(query), [yesterday](const LocalNote& note) {
        return (note.favorite ? 160 : 0) + (note.updatedAt > yesterday ? 40 : 0);
    });
    return best<NoteMatch>(found, limit, [](const LocalNote& left, const LocalNote& right) {
        const std::weak_ordering latestFirst = right.updatedAt <=> left.updatedAt;
        return latestFirst != 0 ? latestFirst : NaturalOrder::compare(left.title, right.title);
    });
}

QList<WorkspaceSettingMatch> WorkspaceSearchIndex::settings(
    const QString& query, int limit, LauncherTextRanker::Letters letters) const
{
    const WorkspaceQuery typed(query, letters);
    auto found = find(m_settings, typed, [](const SettingEntry& setting) { return setting.selected ? 80 : 0; });
    putNamedChoicesFirst(found, typed.words);
    return best<WorkspaceSettingMatch>(found, limit, [](const SettingEntry& left, const SettingEntry& right) {
        return NaturalOrder::compare(left.title, right.title);
    });
}
