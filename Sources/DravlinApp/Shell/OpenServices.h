#pragma once

#include "Launcher/LauncherServices.h"

#include <future>

struct UserDocuments {
    std::shared_ptr<WorkspaceStore> workspace;
    std::shared_ptr<WindowLayoutStore> windowLayouts;
    std::shared_ptr<ProductivityStore> productivity;
};

// The start has to wait for them, or the panel could be seen without the stored preferences. So they are read on other
// threads, from as early on as can be.
std::future<UserDocuments> openDocuments();

// The services over the user's own files. One that can't be opened is logged and stays null.
LauncherServices openServices(std::future<UserDocuments> documents = openDocuments());
