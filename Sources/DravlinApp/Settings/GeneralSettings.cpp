#include "Settings/SettingsPages.h"

#include "Editors/DesktopErrands.h"
#include "Integrations/LaunchAtLoginService.h"
#include "Look/ItemRow.h"

using namespace Qt::StringLiterals;

namespace {

struct Standing {
    Qt::CheckState checkState;
    QStringView text;
};

// By LaunchAtLoginState.
constexpr Standing standings[] = {
    {Qt::Checked, u"On — Dravlin will start automatically after you sign in."},
    {Qt::Unchecked, u"Off — Dravlin will only run when you open it."},
    {Qt::PartiallyChecked, u"Needs approval — allow Dravlin in Startup Settings."},
    {Qt::Unchecked, u"Off — Dravlin is ready to be added to Startup Settings."},
    {Qt::Unchecked, u"Launch at login is unavailable for this copy of Dravlin."},
};

class GeneralSettings : public SettingsPage {
public:
    explicit GeneralSettings(const SettingsTools& tools);

    void refresh() override;

private:
    void setLaunchAtLogin(bool isOn);

    LaunchAtLoginService& m_launchAtLogin;
    QCheckBox* const m_launchAtLoginCheck;
    ItemRow* m_launchAtLoginRow;
};

GeneralSettings::GeneralSettings(const SettingsTools& tools)
    : SettingsPage(u"General"_s, u"Startup, Launcher behavior and safety preferences."_s),
      m_launchAtLogin(tools.launchAtLogin), m_launchAtLoginCheck(Controls::checkBox(u"Launch Dravlin at login"_s,
                                                [this](bool isOn) { setLaunchAtLogin(isOn); }))
{
    const auto openSettings = [this, &status = tools.status] {
        DesktopErrands::openSettings(status, [&service = m_launchAtLogin] { service.openSystemSettings(); });
        refresh();
    };
    m_launchAtLoginRow = add(new ItemRow({
        .checkBox = m_launchAtLoginCheck,
        .explanation =
            u"Dravlin starts quietly as a tray utility so your shortcuts and Launcher are ready after you sign in. The "
            "desktop remains the source of truth for this setting."_s,
        .stateName = u"Launch at login status"_s,
        .atRight = Controls::button(u"Open Startup Settings…"_s, openSettings),
    }));
    add(Controls::divider());

    const PreferenceControls controls = tools.preferenceControls();
    add(new ItemRow({
        .checkBox = controls.checkBox(u"Hide Launcher when opening dedicated tool windows"_s,
            &WorkspacePreferences::hideLauncherWhenOpeningToolWindows),
        .explanation =
            u"Dedicated tools such as AI Chat, Ask AI, Translate, Screen Context, Dictation, and Workflows can "
            "automatically hide the floating Launcher so the tool never appears behind it."_s,
    }));
    add(Controls::divider());
    add(controls.checkBox(u"Show result type badges"_s, &WorkspacePreferences::showResultTypeBadges));
    add(controls.checkBox(u"Confirm destructive deletes"_s, &WorkspacePreferences::confirmDestructiveActions));
}

void GeneralSettings::refresh()
{
    const LaunchAtLoginState state = m_launchAtLogin.status();
    const Standing& standing = standings[std::size_t(state)];
    const QSignalBlocker blocker(m_launchAtLoginCheck);
    m_launchAtLoginCheck->setCheckState(standing.checkState);
    m_launchAtLoginCheck->setEnabled(state != LaunchAtLoginState::unavailable);
    m_launchAtLoginRow->setState(standing.text.toString());
}

void GeneralSettings::setLaunchAtLogin(bool isOn)
{
    QString failure;
    try {
        if (isOn && m_launchAtLogin.status() == LaunchAtLoginState::requiresApproval)
            m_launchAtLogin.setEnabled(false); // an entry that the desktop has switched off is written anew
        m_launchAtLogin.setEnabled(isOn);
    } catch (const std::exception& error) {
        qWarning("Launching at login wasn't changed: %s", error.what());
        failure = u"Couldn’t update Launch at Login. Review Startup Settings and try again."_s;
    }
    refresh();
    if (!failure.isEmpty())
        m_launchAtLoginRow->setState(failure);
}

}

SettingsPage* generalSettings(const SettingsTools& tools) { return new GeneralSettings(tools); }
