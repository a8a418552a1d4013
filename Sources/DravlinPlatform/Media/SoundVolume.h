#pragma once

// What comes out of the loudspeakers. Calls run the sound server's own programs, so they are for Background's long
// waits. Each answers whether it was done: there may be no sound server.
namespace SoundVolume {

// By so many hundredths of the full volume, and never beyond it or below silence.
bool change(int percent);
bool toggleMute();

}
