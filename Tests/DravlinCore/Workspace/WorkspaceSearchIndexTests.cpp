#include "Workspace/WorkspaceSearchIndex.h"

#include "Support/Testing.h"
#include "Workspace/SettingsCatalog.h"
#include "Workspace/WorkspaceDocument.h"

using namespace Qt::StringLiterals;

namespace {

const Date longAgo = std::chrono::sys_days(std::chrono::year(2020) / 1 / 1);

LocalNote note(const QString& title, const QString& body = {}, const QStringList& tags = {})
{
    return {title, title, body, tags, false, longAgo, longAgo};
}

WorkspaceSearchIndex indexOf(const QList<LocalNote>& notes, const WorkspacePreferences& preferences = {})
{
    return WorkspaceSearchIndex({1, notes, preferences, {}});
}

QStringList titles(const QList<NoteMatch>& matches)
{
    QStringList titles;
    for (const NoteMatch& match : matches)
        titles.append(match.note.title);
    return titles;
}

}

TEST(WorkspaceSearchIndexTests, scoresANoteByWhereItMatches)
{
    const LocalNote packing = note(u"Packing list"_s, u"Warm socks – and the “big” Café-guide"_s, {u"travel"_s});
    struct Case {
        QString query;
        std::optional<int> score;
    };
    const Case cases[] = {
        {u""_s, 100},
        {u" -/ "_s, 100},
        {u"packing LIST"_s, 1000},
        {u"pack"_s, 920},
        {u"travel"_s, 720},
        {u"warm soc"_s, 700},
        {u"socks"_s, 560},
        {u"café guide"_s, 560},
        {u"cafe"_s, std::nullopt},
        {u"big travel"_s, 624},
        {u"avel soc list"_s, 636},
        {u"a b c d e f g"_s, 672},
        {u"travel museum"_s, std::nullopt},
        {u"museum"_s, std::nullopt},
    };
    for (const auto& [query, score] : cases) {
        const QList<NoteMatch> matches = indexOf({packing}).notes(query, 10);
        EXPECT_EQ(matches.isEmpty() ? std::nullopt : std::optional(matches.first().score), score)
            << query.toStdString();
    }

    const WorkspaceSearchIndex untitled = indexOf({note(u"--"_s, u"Warm socks"_s, {u"travel"_s})});
    EXPECT_EQ(untitled.notes(u"warm"_s, 10).first().score, 700);
    EXPECT_EQ(untitled.notes(u"travel socks"_s, 10).first().score, 624);
    EXPECT_TRUE(untitled.notes(u"travel"_s, 10).isEmpty());
}

TEST(WorkspaceSearchIndexTests, listsFavoriteAndFreshNotesFirst)
{
    const Date now = currentDate();
    LocalNote favorite = note(u"Favorite"_s);
    favorite.favorite = true;
    LocalNote fresh = note(u"Fresh"_s);
    fresh.updatedAt = now - std::chrono::hours(23);
    LocalNote fromTheFuture = note(u"Future"_s);
    fromTheFuture.updatedAt = now + std::chrono::years(1);
    LocalNote stale = note(u"Stale"_s);
    stale.updatedAt = now - std::chrono::hours(25);

    const QList<NoteMatch> matches =
        indexOf({note(u"Item 10"_s), note(u"item 2"_s), stale, fresh, fromTheFuture, favorite}).notes(u""_s, 10);
    EXPECT_EQ(
        titles(matches), QStringList({u"Favorite"_s, u"Future"_s, u"Fresh"_s, u"Stale"_s, u"item 2"_s, u"Item 10"_s}));
    EXPECT_EQ(matches[0].score, 260);
    EXPECT_EQ(matches[1].score, 140);
    EXPECT_EQ(matches[3].score, 100);
}

TEST(WorkspaceSearchIndexTests, givesFromOneToTwoHundredMatches)
{
    QList<LocalNote> alike(300, note(u"Note"_s));
    for (qsizetype number = 0; number < alike.size(); ++number)
        alike[number].body = QString::number(number);
    const WorkspaceSearchIndex index = indexOf(alike);
    const std::pair<int, qsizetype> cases[] = {{-1, 1}, {0, 1}, {5, 5}, {500, 200}};
    for (const auto& [limit, count] : cases)
        EXPECT_EQ(index.notes(u"note"_s, limit).size(), count) << limit;
    EXPECT_EQ(index.settings(QString(), 0).size(), 1);
    EXPECT_EQ(index.notes(u"note"_s, 200).last().note.body, u"199"_s) << "in the document's order";
}

TEST(WorkspaceSearchIndexTests, findsTheSettingThatWasMeant)
{
    const WorkspacePreferences changed = {.theme = DravlinThemePreference::dark,
        .resultDensity = LauncherResultDensity::compact,
        .clipboardFavoriteOrdering = ClipboardFavoriteOrdering::prioritized};
    struct Case {
        QString query, first, firstWhenChanged;
    };
    const Case cases[] = {
        {u"dark theme"_s, u"Theme: Dark"_s, u"Theme: Dark"_s},
        {u"the dark"_s, u"Theme: Dark"_s, u"Theme: Dark"_s},
        {u"light appearance"_s, u"Theme: Light"_s, u"Theme: Light"_s},
        {u"spacing comfortable"_s, u"Result Density: Comfortable"_s, u"Result Density: Comfortable"_s},
        {u"favorites date"_s, u"Favorite Ordering: Keep by date"_s, u"Favorite Ordering: Keep by date"_s},
        {u"favorites priority"_s, u"Favorite Ordering: Boost favorites"_s, u"Favorite Ordering: Boost favorites"_s},
        {u"purple"_s, u"Accent: Purple"_s, u"Accent: Purple"_s},
        {u"color scheme"_s, u"Theme: System"_s, u"Theme: Dark"_s},
        {u"byok protected"_s, u"AI Providers"_s, u"AI Providers"_s},
    };
    for (const auto& [query, first, firstWhenChanged] : cases) {
        EXPECT_EQ(indexOf({}).settings(query, 10).value(0).title, first) << query.toStdString();
        EXPECT_EQ(indexOf({}, changed).settings(query, 10).value(0).title, firstWhenChanged) << query.toStdString();
    }

    const QList<WorkspaceSettingMatch> all = indexOf({}).settings(QString(), 100);
    EXPECT_EQ(all.size(), SettingsCatalog::entries({}).size());
    EXPECT_EQ(all.first().title, u"Accent: System"_s);
    EXPECT_EQ(all.first().score, 180);
    EXPECT_EQ(all.first().action, WorkspaceSettingAction(DravlinAccentPreference::system));
    EXPECT_EQ(all.last().score, 100);
}
