#pragma once

class LauncherPanelController;

void showWelcome(LauncherPanelController& launcher);
// Once everything else has started, for whoever hasn't seen it yet.
void welcomeNewUser(LauncherPanelController& launcher);
