#pragma once

// Puts extensions into the home folder, for Dravlin's next start. As rows of the launcher:
//     "Greet" copies "Hello " and the text behind it
//     "Measure" answers with a row, which copies "Length of " and the text behind it
//     "Stumble" fails
//     "Dawdle" and "Brood" never end
void installExtensions();

bool isAnyExtensionRunning();
