#pragma once

// A quick look at whether this build is whole: that all of its commands are there.
namespace AcceptanceSmoke {

// Prints what it found and gives the exit status.
int run();

}
