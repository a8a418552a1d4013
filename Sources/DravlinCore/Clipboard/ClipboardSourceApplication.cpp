#include "Clipboard/ClipboardSourceApplication.h"

namespace {

std::optional<QString> trimmed(const std::optional<QString>& text)
{
    const QString rest = text.value_or(QString()).trimmed();
    return rest.isEmpty() ? std::nullopt : std::optional(rest);
}

}

ClipboardSourceApplication::ClipboardSourceApplication(
    const std::optional<QString>& identifier, const std::optional<QString>& name)
    : bundleIdentifier(trimmed(identifier)), displayName(trimmed(name))
{
}
