#include "Desktop/DesktopWords.h"

#include "Commands/BuiltinCommands.h"
#include "Commands/DravlinShortcutCatalog.h"
#include "Support/Testing.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

TEST(DesktopWordsTests, namesTheKeysOfThisKeyboard)
{
    EXPECT_EQ(desktopWords(u"⌘⇧P Pin  •  ⌘⌫ Delete"_s), u"Ctrl+Shift+P Pin  •  Ctrl+Backspace Delete"_s);
    EXPECT_EQ(desktopWords(u"⌥ Space"_s), u"Alt+Space"_s);
    EXPECT_EQ(desktopWords(u"Emoji & Symbols (⌘E). Native macOS shortcut: ⌃⌘Space or Fn-E"_s),
        u"Emoji & Symbols (Ctrl+E)."_s);
}

TEST(DesktopWordsTests, knowsAnotherWordForWhateverOnlyAMacHas)
{
    QStringList texts;
    for (const CommandDescriptor& command : BuiltinCommands::prototype())
        texts.append({command.title, command.subtitle.value_or(QString())});
    for (const DravlinShortcutDescriptor& shortcut : DravlinShortcutCatalog::all())
        texts.append({shortcut.keys, shortcut.detail});
    const QRegularExpression foreign(u"\\bMac|\\bmacOS|Finder|[⌘⌥⇧⌃⌫]"_s);
    for (const QString& text : texts)
        EXPECT_FALSE(desktopWords(text).contains(foreign)) << desktopWords(text).toStdString();
}
