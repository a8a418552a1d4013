#include "Settings/SettingsPages.h"

#include "Commands/DravlinShortcutCatalog.h"
#include "Desktop/DesktopWords.h"
#include "Desktop/GlobalHotKeys.h"
#include "Look/ItemRow.h"
#include "Look/Label.h"

#include <QEvent>

using namespace Qt::StringLiterals;

namespace {

class ShortcutSettings : public SettingsPage {
public:
    ShortcutSettings()
        : SettingsPage(u"Keyboard Shortcuts"_s,
            u"Fast access to Dravlin. Global shortcuts work even when the Launcher is hidden; Launcher shortcuts work "
            "while Dravlin is open."_s)
    {
    }

protected:
    bool event(QEvent* event) override
    {
        // Whoever comes back from the desktop's settings may have freed the key there.
        if (event->type() == QEvent::Show || event->type() == QEvent::WindowActivate) {
            m_limits->setText(GlobalHotKeys::limits());
            m_limits->setHidden(m_limits->text().isEmpty());
        }
        return SettingsPage::event(event);
    }

private:
    Label* const m_limits = add(new Label(Label::Kind::strong));
};

}

SettingsPage* shortcutSettings(const SettingsTools&)
{
    auto* const page = new ShortcutSettings;
    for (const auto scope : allCases<DravlinShortcutDescriptor::Scope>()) {
        page->add(new Label(Label::Kind::title, rawValue(scope)));
        for (const DravlinShortcutDescriptor& shortcut : DravlinShortcutCatalog::descriptors(scope)) {
            auto* const row = page->add(new ItemRow({
                .title = shortcut.title,
                .explanation = shortcut.detail,
                .atRight = Controls::keyCap(desktopKeys(shortcut.keys)),
            }));
            row->setFocusPolicy(Qt::TabFocus); // a screen reader tells what has the focus
        }
    }
    return page;
}
