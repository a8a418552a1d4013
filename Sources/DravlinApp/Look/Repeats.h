#pragma once

// What follows at once belongs to whoever took what came before: a second click, a second Return, a key that is still
// down. Where the first one has led elsewhere, nobody takes it: neither the window that has come, nor the one that was
// behind, in whichever program.
//
// This holds by itself as soon as a window of ours comes or goes. Whatever else leads elsewhere, or shall be done once
// for a double-click, says so.
void dropRepeats();
// The next key or click is no repeat: each press counts, as on the volume, or something else has come in between.
void allowRepeats();
