#include "Desktop/DesktopWords.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(DesktopWordsTests, nameTheKeysOfThisKeyboard)
{
    const std::pair<QString, QString> cases[] = {
        {u"⌥ Space"_s, u"Alt+Space"_s},
        {u"⌥⇧,"_s, u"Alt+Shift+,"_s},
        {u"⌘⌫"_s, u"Ctrl+Delete"_s},
        {u"Esc"_s, u"Esc"_s},
    };
    for (const auto& [keys, names] : cases)
        EXPECT_EQ(desktopKeys(keys), names);
}
