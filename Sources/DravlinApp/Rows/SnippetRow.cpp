#include "Rows/RowKinds.h"

#include "Actions/Attempt.h"
#include "Actions/Commands/ProductivityCommands.h"
#include "Actions/Delivery.h"
#include "Actions/SnippetExpansion.h"
#include "Look/Windows.h"
#include "Rows/Marks.h"

using namespace Qt::StringLiterals;

namespace {

enum class Use { paste, copy };

void deliverSnippet(LauncherContext& launcher, const SnippetMatch& match, Use use)
{
    const auto target = whereToPaste(launcher);
    const auto expand = [match, target, ownSelection = selectionInOurs(target)] {
        return expandedSnippetText(match, target, ownSelection);
    };
    const Errand errand = launcher.errand();
    const auto expanded = [&launcher, errand, name = match.snippet.name, use](const SnippetExpansion& expansion) {
        // Pasting goes there anyway. Else the launcher stays, and has to answer to keys again.
        if (expansion.hasVisitedTarget && (expansion.failure || use == Use::copy))
            errand.comeBack();
        if (expansion.failure)
            errand.tell(*expansion.failure);
        else if (use == Use::copy || errand.isOver()) // whoever has gone on pastes it where they like
            copyGeneratedText(launcher, expansion.content, name);
        else
            pasteGeneratedText(launcher, expansion.content, name, expansion.copyAfterPaste);
    };
    attempt(errand, u"Snippet expansion failed."_s, expand, expanded);
}

}

LauncherMarks RowKinds::marks(const SnippetMatch& match, const LauncherServices&)
{
    return {.isFavorite = match.snippet.favorite};
}

LauncherRow RowKinds::row(const SnippetMatch& match, LauncherMarks marks, Date)
{
    const Snippet& snippet = match.snippet;
    const bool hasRule = !snippet.allowedBundleIdentifiers.isEmpty();
    QList<LauncherBadge> badges = Marks::badges(marks, u" Snippet"_s);
    if (hasRule)
        badges.append({{}, u"App Rule"_s});
    const QString subtitle = subtitleOf(
        {snippet.keyword.value_or(QString()), snippet.tags.join(", "_L1), hasRule ? u"app-specific"_s : QString()});
    return {
        .symbol = u"text.quote"_s,
        .title = snippet.name,
        .badges = badges,
        .subtitle = subtitle.isEmpty() ? u"Reusable text"_s : subtitle,
        .kind = u"Snippet"_s,
        .actionSymbol = u"arrow.turn.down.left"_s,
        .hint = u"Expands and inserts this Snippet into the previous app"_s,
    };
}

LauncherMenu RowKinds::menu(const SnippetMatch&, LauncherMarks marks)
{
    return {
        {LauncherMenuEntry::primary(u"Insert"_s), {u"Copy Expanded Text"_s, LauncherAction::copy}},
        {{u"Edit…"_s, LauncherAction::edit}, Marks::favoriteEntry(marks)},
        {{u"Delete"_s, LauncherAction::remove}},
    };
}

void RowKinds::perform(LauncherAction action, const SnippetMatch& match, LauncherContext& launcher)
{
    Snippet snippet = match.snippet;
    switch (action) {
    case LauncherAction::primary:
        return deliverSnippet(launcher, match, Use::paste);
    case LauncherAction::copy:
        return deliverSnippet(launcher, match, Use::copy);
    case LauncherAction::edit:
        return editSnippet(launcher, snippet);
    case LauncherAction::toggleFavorite:
        snippet.favorite = !snippet.favorite;
        return saveSnippet(launcher.model(), snippet, match.snippet);
    case LauncherAction::remove:
        return confirmDeleteSnippet(launcher, snippet);
    default:
        return;
    }
}
