#include "Launcher/LauncherServices.h"

#include "Commands/CommandRegistry.h"
#include "FileSearch/FileSearchProvider.h"
#include "FileSearch/FileUsageStore.h"
#include "Launcher/PreferenceWriter.h"
#include "Search/ApplicationCatalog.h"
#include "Search/ApplicationUsageStore.h"

LauncherServices::LauncherServices()
    : commands(std::make_shared<CommandRegistry>()), applicationCatalog(std::make_shared<ApplicationCatalog>()),
      applicationUsage(std::make_shared<ApplicationUsageStore>()),
      fileSearchProvider(std::make_shared<FileSearchProvider>()), fileUsage(std::make_shared<FileUsageStore>()),
      preferenceWriter(std::make_shared<PreferenceWriter>())
{
}
