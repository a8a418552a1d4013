#pragma once

#include "Clipboard/ClipboardStorage.h"

#include <memory>

// The history that the user's copies go into. Throws what the storage throws.
inline std::shared_ptr<ClipboardStorage> openClipboardHistory()
{
    return std::make_shared<ClipboardStorage>(
        ClipboardStoragePaths::applicationSupport(QStringLiteral("com.dravlin.app")));
}
