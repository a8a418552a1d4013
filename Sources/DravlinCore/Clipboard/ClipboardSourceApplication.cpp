#include "Clipboard/ClipboardSourceApplication.h"

#include "Text/Words.h"

ClipboardSourceApplication::ClipboardSourceApplication(
    const std::optional<QString>& identifier, const std::optional<QString>& name)
    : bundleIdentifier(trimmedUnlessBlank(identifier)), displayName(trimmedUnlessBlank(name))
{
}
