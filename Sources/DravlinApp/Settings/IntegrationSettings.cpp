#include "Settings/SettingsPages.h"

#include "Agenda/IntegrationDiagnosticsController.h"
#include "Background/Background.h"
#include "Look/ItemRow.h"
#include "Settings/AccessArea.h"

using namespace Qt::StringLiterals;

namespace {

class IntegrationSettings : public SettingsPage {
public:
    explicit IntegrationSettings(const SettingsTools& tools);

    void refresh() override;

private:
    ItemRow* addIntegration(const SettingsTools& tools, const QString& name, const QString& command);

    ItemRow* m_calendar;
    ItemRow* m_contacts;
    std::unique_ptr<IntegrationDiagnosticsController> m_diagnostics; // made on first use
    Background::Task m_reading;
};

IntegrationSettings::IntegrationSettings(const SettingsTools& tools)
    : SettingsPage(u"Integrations"_s, u"Connect optional data only when you choose to."_s),
      m_calendar(addIntegration(tools, u"Calendar"_s, u"calendar.open"_s)),
      m_contacts(addIntegration(tools, u"Contacts"_s, u"contacts.open"_s))
{
    const auto openDiagnostics = [this] {
        if (!m_diagnostics)
            m_diagnostics = std::make_unique<IntegrationDiagnosticsController>();
        m_diagnostics->show();
        refresh();
    };
    add(new ItemRow({
        .title = u"Diagnostics"_s,
        .explanation =
            u"Inspect Calendar/Contacts authorization and its stated purpose without reading personal data or "
            "requesting permission."_s,
        .atRight = Controls::button(u"Permission Diagnostics…"_s, openDiagnostics),
    }));
}

ItemRow* IntegrationSettings::addIntegration(const SettingsTools& tools, const QString& name, const QString& command)
{
    auto* const row = add(new ItemRow({
        .title = name,
        .explanation =
            u"%1 permission is never requested by opening Settings, launching Dravlin, or typing in the Launcher. The "
            "prompt appears only after Grant %1 Access inside %1."_s.arg(name),
        .stateName = name + " permission status"_L1,
        .atRight = Controls::button(
            u"Open %1 Integration"_s.arg(name), [perform = tools.perform, command] { perform({command}); }),
    }));
    add(Controls::divider());
    row->setState(u"Status: …"_s);
    return row;
}

void IntegrationSettings::refresh()
{
    const auto read = [](std::stop_token) {
        return std::pair(accessState(AccessArea::calendar), accessState(AccessArea::contacts));
    };
    const auto tell = [this](std::future<std::pair<QString, QString>> states) {
        const auto [calendar, contacts] = states.get();
        m_calendar->setState("Status: "_L1 + calendar);
        m_contacts->setState("Status: "_L1 + contacts);
    };
    m_reading = Background::run(this, Background::Kind::longWait, read, tell);
}

}

SettingsPage* integrationSettings(const SettingsTools& tools) { return new IntegrationSettings(tools); }
