#pragma once

#include <QFont>
#include <QPalette>

struct WorkspacePreferences;

// Gives all windows their colours, also the open ones, light or dark as the user or else the desktop wants it now:
// quiet surfaces and one accent. It does nothing when they have them already.
void followAppearance(const WorkspacePreferences& preferences);

// Where the palette keeps them. Take a colour when you paint: one that is kept doesn't follow the theme.
namespace ColorRole {
constexpr auto surface = QPalette::Window;
constexpr auto field = QPalette::Base; // and wells
constexpr auto stripe = QPalette::AlternateBase;
constexpr auto raised = QPalette::ToolTipBase; // a menu, a tooltip, the selected tab
constexpr auto control = QPalette::Button;
constexpr auto edge = QPalette::Light;
constexpr auto line = QPalette::Mid;
constexpr auto text = QPalette::WindowText; // paler where it is disabled
constexpr auto secondText = QPalette::PlaceholderText;
constexpr auto accent = QPalette::Highlight;
constexpr auto onAccent = QPalette::HighlightedText;
constexpr auto selection = QPalette::Midlight; // the tint behind a selected row
constexpr auto selectionEdge = QPalette::Dark; // seen with high contrast alone
}

// Of so many pixels, at 100 %.
QFont fontOfSize(int pixels, QFont::Weight weight = QFont::Normal);
QFont monospacedFontOfSize(int pixels, QFont::Weight weight = QFont::Normal);
