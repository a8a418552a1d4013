#pragma once

// Rest for the machine and its displays. Calls wait until it has begun, so they are for Background's long waits; each
// answers whether it has.
namespace Power {

// Also true when the desktop still asks for a password.
bool suspend();
// Every desktop takes the request. Not every one has something that locks.
bool lockScreen();
// Until the next key or movement. Waits for the keys that are still held, whose release would count as one.
bool turnDisplaysOff();

}
