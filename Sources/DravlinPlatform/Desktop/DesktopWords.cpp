#include "Desktop/DesktopWords.h"

using namespace Qt::StringLiterals;

namespace {

struct Wording {
    QStringView given, here;
};

// The first that fits counts, so longer phrases stand before their parts.
constexpr Wording wordings[] = {
    {u" Native macOS shortcut: ⌃⌘Space or Fn-E", u""},
    {u"Use ⌃⌘Space / Fn-E directly in the target app.", u"It needs an application such as GNOME Characters."},
    {u"Allow Accessibility once, or use ⌃⌘Space / Fn-E directly in any app.",
        u"Emoji & Symbols needs an X server with the XTEST extension and a window manager."},
    {u"Allow Accessibility once for instant paste, then press Enter again.",
        u"The item is copied. Instant paste needs an X server with the XTEST extension and a window manager."},
    {u"Allow Accessibility once for instant paste, then try again.",
        u"Plain text is copied. Instant paste needs an X server with the XTEST extension and a window manager."},
    {u"Allow Accessibility once for instant file paste, then try again.",
        u"The file is copied. Instant paste needs an X server with the XTEST extension and a window manager."},
    {u"Allow Accessibility for instant insert, or paste manually.",
        u"Instant insert needs an X server with the XTEST extension and a window manager."},
    {u"Allow Accessibility to use the {{selection}} placeholder, then try again.",
        u"The {{selection}} placeholder needs an X server with the XTEST extension and a window manager."},
    {u"Window management needs Accessibility. Enable Dravlin in System Settings, then try the command again.",
        u"Window management needs an X server with the XTEST extension and a window manager."},
    {u"Allow Accessibility to save the current window layout, then try again.",
        u"Saving a window layout needs an X server with the XTEST extension and a window manager."},
    {u"Reveal in Finder", u"Show in File Manager"},
    {u"Reveal File in Finder", u"Show File in File Manager"},
    {u"full macOS emoji library", u"full emoji library"},
    {u"native macOS character palette", u"desktop's character palette"},
    {u"optional macOS data", u"optional data"},
    {u"optional macOS access", u"optional access"},
    {u"Open Accessibility Settings…", u"Open Desktop Settings…"},
    {u"macOS Accessibility privacy settings for Instant Paste", u"the desktop's settings"},
    {u"macOS Accessibility privacy settings", u"the desktop's settings"},
    {u"this macOS build", u"this desktop"},
    {u"current macOS session", u"current session"},
    {u"executing Mac actions", u"executing actions"},
    {u"Sleep Mac", u"Sleep"},
    {u"requires Accessibility permission for Dravlin in System Settings > Privacy & Security > Accessibility",
        u"needs an X server with the XTEST extension and a window manager"},
    {u"Open Login Items in System Settings", u"Open Startup Settings"},
    {u"Review Login Items in System Settings", u"Review Startup Settings"},
    {u"System Settings > General > Login Items", u"Startup Settings"},
    {u"Login Items", u"Startup Settings"},
    {u"menu-bar utility", u"tray utility"},
    {u"macOS remains", u"The desktop remains"},
    {u"protected macOS access", u"protected access"},
    {u"restricted by macOS", u"restricted by the desktop"},
    {u"If macOS reports", u"If the desktop reports"},
    {u"the matching Privacy & Security page", u"its settings"},
    {u"Open Privacy & Security, then", u"Open the desktop's settings, then"},
    {u"Recheck Access or open Privacy & Security", u"Try again"},
    {u"macOS Keychain", u"the keyring"},
    {u"Keychain", u"keyring"},
    {u"Bundle ID", u"Application ID"},
    {u"bundle metadata", u"the version"},
    {u"purpose string present", u"purpose stated"},
    {u"bundle purpose-string health", u"its stated purpose"},
    {u"application bundle identifier", u"application ID"},
    {u"bundle identifier", u"application ID"},
    {u"bundle.identifier", u"application.id"},
    {u"com.apple.finder", u"firefox-esr.desktop"}, // people know the ID without the ending, which no workflow takes
    {u"com.apple.TextEdit, com.google.Chrome", u"Text Editor, Firefox"},
    {u"Command-V", u"Ctrl+V"},
    {u"this Mac", u"this computer"},
    {u"the Mac", u"the computer"},
    {u"＋", u"+"}, // few fonts have it
    {u"⌘⌫", u"Ctrl+Delete"},
    {u"⌘ ", u"Ctrl+"},
    {u"⌘", u"Ctrl+"},
    {u"⌃ ", u"Ctrl+"},
    {u"⌃", u"Ctrl+"},
    {u"⌥ ", u"Alt+"},
    {u"⌥", u"Alt+"},
    {u"⇧ ", u"Shift+"},
    {u"⇧", u"Shift+"},
    {u"⌫", u"Backspace"},
};

}

QString desktopWords(const QString& text)
{
    QString words = text;
    for (const Wording& wording : wordings)
        words.replace(wording.given.data(), wording.given.size(), wording.here.data(), wording.here.size());
    return words;
}
