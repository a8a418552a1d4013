#pragma once

// Puts into the home folder what years of use leave there: 10,000 copies, 500 applications, 100,000 files below
// ~/Projects, 1,000 each of quicklinks, snippets and notes, 50 workflows, 64 extensions of each kind, and an AI
// provider.
void fillHome();
