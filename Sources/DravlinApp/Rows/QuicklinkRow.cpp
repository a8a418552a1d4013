#include "Rows/RowKinds.h"

#include "Actions/Commands/ProductivityCommands.h"
#include "Actions/Delivery.h"
#include "Actions/Opening.h"
#include "Applications/Launch.h"
#include "Base/Overloaded.h"
#include "Productivity/QuicklinkResolver.h"
#include "Rows/Marks.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace {

// Throws QuicklinkResolutionError.
QuicklinkResolution targetOf(const QuicklinkMatch& match)
{
    QuicklinkResolution target = QuicklinkResolver::resolve(match.quicklink, match.argument);
    if (QString* const path = std::get_if<QString>(&target); path && (*path == u'~' || path->startsWith("~/"_L1)))
        path->replace(0, 1, QDir::homePath());
    return target;
}

void openQuicklink(LauncherContext& launcher, const QuicklinkMatch& match)
{
    try {
        const auto open = [target = targetOf(match)] {
            std::visit(Overloaded{[](const Address& address) { Launch::address(address); },
                           [](const QString& path) { Launch::file(path); }},
                target);
        };
        openElsewhere(launcher, {UnifiedLauncherResult{match}.id(), open, u"Could not open this Quicklink."_s});
    } catch (const Error<QuicklinkResolutionError>& error) {
        const bool lacksArgument = error.kind == QuicklinkResolutionError::argumentRequired;
        launcher.errand().tell(lacksArgument
                ? u"This Quicklink needs an argument. Try: link: %1 <text>"_s.arg(match.quicklink.title)
                : u"This Quicklink is invalid or unsafe."_s);
    }
}

void copyQuicklink(LauncherContext& launcher, const QuicklinkMatch& match)
{
    try {
        const auto copy = [&](const QString& text, const QString& label) {
            copyGeneratedText(launcher, ClipboardCopyBackText{text, {}}, label);
        };
        std::visit(Overloaded{[&](const Address& address) { copy(address.text(), u"Quicklink"_s); },
                       [&](const QString& path) { copy(path, u"Quicklink path"_s); }},
            targetOf(match));
    } catch (const Error<QuicklinkResolutionError>&) {
        launcher.errand().tell(u"Quicklink needs a valid argument before it can be copied."_s);
    }
}

}

LauncherMarks RowKinds::marks(const QuicklinkMatch& match, const LauncherServices&)
{
    return {.isFavorite = match.quicklink.favorite};
}

LauncherRow RowKinds::row(const QuicklinkMatch& match, LauncherMarks marks, Date)
{
    const Quicklink& quicklink = match.quicklink;
    const bool takesArgument = quicklink.requiresArgument();
    QList<LauncherBadge> badges = Marks::badges(marks, u" Quicklink"_s);
    if (takesArgument)
        badges.append({{}, u"Argument"_s});
    return {
        .symbol = u"link"_s,
        .title = quicklink.title,
        .badges = badges,
        .subtitle = subtitleOf({onOneLine(quicklink.target),
            takesArgument && !match.argument ? u"needs argument"_s : QString(), quicklink.tags.join(", "_L1)}),
        .kind = u"Quicklink"_s,
        .actionSymbol = u"arrow.up.right.square"_s,
        .hint = u"Opens this Quicklink"_s,
    };
}

LauncherMenu RowKinds::menu(const QuicklinkMatch&, LauncherMarks marks)
{
    return {
        {LauncherMenuEntry::primary(u"Open"_s), {u"Copy Resolved Target"_s, LauncherAction::copy}},
        {{u"Edit…"_s, LauncherAction::edit}, Marks::favoriteEntry(marks)},
        {{u"Delete"_s, LauncherAction::remove}},
    };
}

void RowKinds::perform(LauncherAction action, const QuicklinkMatch& match, LauncherContext& launcher)
{
    Quicklink quicklink = match.quicklink;
    switch (action) {
    case LauncherAction::primary:
        return openQuicklink(launcher, match);
    case LauncherAction::copy:
        return copyQuicklink(launcher, match);
    case LauncherAction::edit:
        return editQuicklink(launcher, quicklink);
    case LauncherAction::toggleFavorite:
        quicklink.favorite = !quicklink.favorite;
        return saveQuicklink(launcher.model(), quicklink, match.quicklink);
    case LauncherAction::remove:
        return confirmDeleteQuicklink(launcher, quicklink);
    default:
        return;
    }
}
