#include "Workspace/WorkspacePreferences.h"

using namespace Qt::StringLiterals;

namespace {

// Names in the order of the cases.
template <typename Choice>
QString named(Choice choice, const QString (&names)[caseNames<Choice>.size()])
{
    return names[std::size_t(choice)];
}

}

QString displayName(DravlinThemePreference theme) { return named(theme, {u"System"_s, u"Light"_s, u"Dark"_s}); }

QString displayName(DravlinAccentPreference accent)
{
    return named(accent, {u"System"_s, u"Blue"_s, u"Purple"_s, u"Green"_s, u"Orange"_s});
}

QString displayName(LauncherResultDensity density) { return named(density, {u"Comfortable"_s, u"Compact"_s}); }

QString displayName(ClipboardFavoriteOrdering ordering)
{
    return named(ordering, {u"Keep by date"_s, u"Boost favorites"_s});
}
