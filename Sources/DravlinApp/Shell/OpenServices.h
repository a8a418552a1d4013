#pragma once

#include "Launcher/LauncherServices.h"

// The services over the user's own files. One that can't be opened is logged and stays null.
LauncherServices openServices();
