#pragma once

// A second click repeats what came right before it, and is meant for whoever took that. Where the first one has led
// elsewhere, nobody takes it: neither the window that has come, nor the one that was behind, in whichever program.
//
// This holds by itself as soon as a window of ours comes or goes. Whatever else leads elsewhere says so.
void dropRepeats();
