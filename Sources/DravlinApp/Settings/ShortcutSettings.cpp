#include "Settings/SettingsPages.h"

#include "Commands/DravlinShortcutCatalog.h"
#include "Desktop/DesktopWords.h"
#include "Desktop/GlobalHotKeys.h"
#include "Look/ItemRow.h"
#include "Look/Label.h"

using namespace Qt::StringLiterals;

SettingsPage* shortcutSettings(const SettingsTools&)
{
    auto* const page = new SettingsPage(u"Keyboard Shortcuts"_s,
        u"Fast access to Dravlin. Global shortcuts work even when the Launcher is hidden; Launcher shortcuts work "
        "while Dravlin is open."_s);
    if (const QString limits = GlobalHotKeys::limits(); !limits.isEmpty())
        page->add(new Label(Label::Kind::strong, limits));
    for (const auto scope : allCases<DravlinShortcutDescriptor::Scope>()) {
        page->add(new Label(Label::Kind::title, rawValue(scope)));
        for (const DravlinShortcutDescriptor& shortcut : DravlinShortcutCatalog::descriptors(scope)) {
            page->add(new ItemRow({
                .title = shortcut.title,
                .explanation = desktopWords(shortcut.detail),
                .atRight = Controls::keyCap(desktopWords(shortcut.keys)),
            }));
        }
    }
    return page;
}
