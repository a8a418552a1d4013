#pragma once

#include "Launcher/LauncherSource.h"

// Where the launcher's rows come from. Each function stands in the file of its name.

SourceQuery clipboardQuery(const LauncherSearch&, const LauncherServices&);
SourceQuery applicationQuery(const LauncherSearch&, const LauncherServices&);
SourceQuery fileQuery(const LauncherSearch&, const LauncherServices&);
SourceQuery quicklinkQuery(const LauncherSearch&, const LauncherServices&);
SourceQuery snippetQuery(const LauncherSearch&, const LauncherServices&);
SourceQuery windowLayoutQuery(const LauncherSearch&, const LauncherServices&);
SourceQuery noteQuery(const LauncherSearch&, const LauncherServices&);
SourceQuery settingQuery(const LauncherSearch&, const LauncherServices&);
SourceQuery calculatorQuery(const LauncherSearch&, const LauncherServices&);
SourceQuery utilityQuery(const LauncherSearch&, const LauncherServices&);
SourceQuery extensionQuery(const LauncherSearch&, const LauncherServices&);
SourceQuery sdkExtensionQuery(const LauncherSearch&, const LauncherServices&);
SourceQuery commandQuery(const LauncherSearch&, const LauncherServices&);

// Rows that nothing else sets apart are listed in this order.
inline constexpr LauncherSource launcherSources[] = {
    clipboardQuery,
    applicationQuery,
    fileQuery,
    quicklinkQuery,
    snippetQuery,
    windowLayoutQuery,
    noteQuery,
    settingQuery,
    calculatorQuery,
    utilityQuery,
    extensionQuery,
    sdkExtensionQuery,
    commandQuery,
};
