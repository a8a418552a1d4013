#include "Settings/SettingsPages.h"

#include "Commands/DravlinShortcutCatalog.h"
#include "Desktop/DesktopWords.h"
#include "Desktop/ShortcutPortal.h"
#include "Look/Label.h"
#include "Settings/LauncherKeyRow.h"
#include "Wayland/WaylandDesktop.h"

using namespace Qt::StringLiterals;

SettingsPage* shortcutSettings(const SettingsTools&)
{
    auto* const page = new SettingsPage(u"Keyboard Shortcuts"_s,
        u"Fast access to Dravlin. Global shortcuts work even when the Launcher is hidden; Launcher shortcuts work "
        "while Dravlin is open."_s);
    auto* const limits = page->add(
        new Label(Label::Kind::strong, u"On this desktop, only Alt+Space can reach Dravlin from every program."_s));
    limits->hide();
    const auto showLimits = [limits] {
        limits->setVisible(isWaylandDesktop() && ShortcutPortal::answer() == ShortcutPortal::Answer::no);
    };
    for (const auto scope : allCases<DravlinShortcutDescriptor::Scope>()) {
        page->add(new Label(Label::Kind::title, rawValue(scope)));
        for (const DravlinShortcutDescriptor& shortcut : DravlinShortcutCatalog::descriptors(scope)) {
            const ItemRow::Description description{
                .title = shortcut.title,
                .explanation = shortcut.detail,
                .atRight = Controls::keyCap(desktopKeys(shortcut.keys)),
            };
            ItemRow* row = nullptr;
            if (shortcut.id == "global.launcher"_L1) {
                auto* const launcherKey = new LauncherKeyRow(description);
                QObject::connect(launcherKey, &LauncherKeyRow::explained, limits, showLimits);
                row = launcherKey;
            } else {
                row = new ItemRow(description);
            }
            page->add(row);
            row->setFocusPolicy(Qt::TabFocus); // a screen reader tells what has the focus
        }
    }
    return page;
}
