#pragma once

// Tells whether the desktop starts Dravlin at login, for whoever tests an installed copy. Each prints one word and
// gives the exit status.
namespace LaunchAtLoginCommandLine {

int status();
int ensure(); // that it does

}
