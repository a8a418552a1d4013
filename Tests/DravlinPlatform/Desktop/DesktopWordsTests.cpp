#include "Desktop/DesktopWords.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(DesktopWordsTests, namesTheKeysOfThisKeyboard)
{
    EXPECT_EQ(desktopWords(u"⌘⇧P Pin  •  ⌘⌫ Delete"_s), u"Ctrl+Shift+P Pin  •  Ctrl+Delete Delete"_s);
    EXPECT_EQ(desktopWords(u"⌥ Space"_s), u"Alt+Space"_s);
    EXPECT_EQ(desktopWords(u"Emoji & Symbols (⌘E). Native macOS shortcut: ⌃⌘Space or Fn-E"_s),
        u"Emoji & Symbols (Ctrl+E)."_s);
}

TEST(DesktopWordsTests, keepsTheSentenceWhole)
{
    const std::pair<QString, QString> cases[] = {
        {u"Open Login Items…"_s, u"Open Startup Settings…"_s},
        {u"Allow it in System Settings > General > Login Items."_s, u"Allow it in Startup Settings."_s},
        {u"Review Login Items in System Settings and try again."_s, u"Review Startup Settings and try again."_s},
        {u"It starts as a menu-bar utility. macOS remains in charge."_s,
            u"It starts as a tray utility. The desktop remains in charge."_s},
        {u"It doesn't ask for protected macOS access."_s, u"It doesn't ask for protected access."_s},
        {u"Allow Accessibility to use the {{selection}} placeholder, then try again."_s,
            u"The {{selection}} placeholder needs an X server with the XTEST extension and a window manager."_s},
        {u"Lock Screen is unavailable on this macOS build."_s, u"Lock Screen is unavailable on this desktop."_s},
        {u"A Keychain credential is stored in macOS Keychain."_s, u"A keyring credential is stored in the keyring."_s},
    };
    for (const auto& [given, here] : cases)
        EXPECT_EQ(desktopWords(given), here);
}
