#pragma once

class QWidget;

// Leads what is typed on a page to its one field, where the keyboard is still in a text that somebody has just copied
// from. The keys that scroll, select or copy stay there.
void leadTypingTo(QWidget& field);
