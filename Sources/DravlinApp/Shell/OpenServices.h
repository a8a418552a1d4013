#pragma once

#include "Launcher/LauncherServices.h"

#include <functional>

// The services over the user's own files. One that can't be opened is logged and stays null. While other threads read
// the documents, this one does what else there is to do.
LauncherServices openServices(const std::function<void()>& meanwhile = [] {});
