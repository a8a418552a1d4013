#pragma once

// Puts into the home folder what years of use leave there: 10,000 copies, 500 applications, 100,000 files below
// ~/Projects, and 1,000 each of quicklinks, snippets and notes.
void fillHome();
