#include "Settings/SettingsPages.h"

#include "Background/Background.h"
#include "Editors/DesktopErrands.h"
#include "Look/ItemRow.h"
#include "Look/Label.h"
#include "Settings/AccessArea.h"

using namespace Qt::StringLiterals;

namespace {

struct Permission {
    QStringView title, explanation, button;
    QLatin1StringView command; // none opens the desktop's settings
};

// By AccessArea.
constexpr Permission permissions[] = {
    {u"Accessibility",
        u"Used only for window-management actions and optional auto-paste. Clipboard copy itself does not need it.",
        u"Open Desktop Settings…", {}},
    {u"Microphone", u"Used by Dictation only after you press Start. Audio is not stored by Dravlin.",
        u"Open Dictation…", "ai.dictate"_L1},
    {u"Speech Recognition",
        u"Used by on-device Dictation only after Start. Dravlin does not fall back to cloud speech recognition.",
        u"Open Dictation…", "ai.dictate"_L1},
    {u"Screen Recording", u"Used only after Capture Screen Context to capture one requested window for local OCR.",
        u"Open Screen Context…", "ai.screen-context.hot-key"_L1},
    {u"Calendar", u"Read-only access is requested only from the Calendar window after Grant Calendar Access.",
        u"Open Calendar…", "calendar.open"_L1},
    {u"Contacts", u"Read-only access is requested only from the Contacts window after Grant Contacts Access.",
        u"Open Contacts…", "contacts.open"_L1},
};

class PermissionSettings : public SettingsPage {
public:
    explicit PermissionSettings(const SettingsTools& tools);

    void refresh() override;

private:
    void tell(const QStringList& states);

    QList<ItemRow*> m_rows; // by AccessArea
    Label* const m_summary;
    Background::Task m_reading;
};

PermissionSettings::PermissionSettings(const SettingsTools& tools)
    : SettingsPage(
        u"Privacy & Permissions"_s, u"See what Dravlin can access and choose when to enable optional features."_s),
      m_summary(new Label(Label::Kind::quiet))
{
    add(new Label(Label::Kind::quiet,
        u"Dravlin keeps protected access optional and feature-specific. Opening this page only reads current "
        "authorization status; it does not request permission."_s));
    add(Controls::divider());
    for (const Permission& permission : permissions) {
        const auto open = [this, perform = tools.perform, &status = tools.status, command = permission.command] {
            if (!command.isEmpty())
                return perform({command});
            DesktopErrands::openSettings(status);
            refresh();
        };
        m_rows.append(add(new ItemRow({
            .title = permission.title.toString(),
            .explanation = permission.explanation.toString(),
            .stateName = permission.title.toString() + " permission status"_L1,
            .atRight = Controls::button(permission.button.toString(), open),
        })));
        m_rows.last()->setState(u"Status: …"_s);
    }
    add(Controls::divider());
    add(Controls::named(u"Permission status summary"_s, {m_summary}));
    add(Controls::button(u"Recheck Status"_s, [this] { refresh(); }));
}

void PermissionSettings::refresh()
{
    const auto read = [](std::stop_token) {
        QStringList states;
        std::ranges::transform(allCases<AccessArea>(), std::back_inserter(states), accessState);
        return states;
    };
    m_reading = Background::run(
        this, Background::Kind::longWait, read, [this](std::future<QStringList> states) { tell(states.get()); });
}

void PermissionSettings::tell(const QStringList& states)
{
    for (qsizetype area = 0; area < states.size(); ++area)
        m_rows[area]->setState("Status: "_L1 + states[area]);
    const auto availableCount = std::ranges::count_if(states, isAvailable);
    m_summary->setText(QString::number(availableCount)
        + " of 6 optional access areas are currently available. Features without permission stay available in "
          "degraded or unopened mode."_L1);
}

}

SettingsPage* permissionSettings(const SettingsTools& tools) { return new PermissionSettings(tools); }
