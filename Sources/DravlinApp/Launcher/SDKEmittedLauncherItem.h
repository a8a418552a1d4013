#pragma once

#include "Commands/CommandDescriptor.h"
#include "SDK/ExtensionSDKInvocation.h"

// One of the rows that a JavaScript extension answered.
struct SDKEmittedLauncherItem {
    CommandID sourceCommandID;
    qsizetype ordinal = 0; // from 0
    ExtensionSDKResultV1 value;

    bool operator==(const SDKEmittedLauncherItem&) const = default;
};
