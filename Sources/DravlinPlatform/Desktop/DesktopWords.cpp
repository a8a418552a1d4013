#include "Desktop/DesktopWords.h"

#include <algorithm>

namespace {

struct Wording {
    QStringView given, here;
};

// Ctrl+Backspace deletes a word here. "⌥ Space" is written with a gap.
constexpr Wording keyNames[] = {{u"⌘", u"Ctrl+"}, {u"⌥", u"Alt+"}, {u"⇧", u"Shift+"}, {u"⌫", u"Delete"}, {u" ", u""}};

constexpr Wording wordings[] = {
    {u"Open the full macOS emoji library", u"Open the full emoji library"},
    {u"Open macOS Accessibility privacy settings for Instant Paste", u"Open the desktop's settings"},
    {u"Open macOS Accessibility privacy settings", u"Open the desktop's settings"},
    {u"Plan and reason without executing Mac actions", u"Plan and reason without executing actions"},
    {u"Lock the current macOS session", u"Lock the current session"},
    {u"Sleep Mac", u"Sleep"},
    {u"Put this Mac to sleep", u"Put this computer to sleep"},
    {u"Turn displays off without sleeping the Mac", u"Turn displays off without sleeping the computer"},
    {u"Review optional macOS access and explicit permission actions",
        u"Review optional access and explicit permission actions"},
};

}

QString desktopKeys(const QString& keys)
{
    QString names = keys;
    for (const Wording& key : keyNames)
        names.replace(key.given.data(), key.given.size(), key.here.data(), key.here.size());
    return names;
}

QString desktopWords(const QString& text)
{
    const auto* const wording = std::ranges::find(wordings, text, &Wording::given);
    return wording == std::end(wordings) ? text : wording->here.toString();
}
