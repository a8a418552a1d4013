#pragma once

// Puts into the home folder what years of use leave there: 10,000 copies, 500 applications, and 100,000 files below
// ~/Projects.
void fillHome();
