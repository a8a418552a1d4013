#include "Settings/SettingsPages.h"

#include "Look/Label.h"

using namespace Qt::StringLiterals;

SettingsPage* appearanceSettings(const SettingsTools& tools)
{
    auto* const page = new SettingsPage(u"Appearance"_s, u"Personalize Dravlin without weakening legibility."_s);
    const PreferenceControls controls = tools.preferenceControls();
    const auto addChoice = [&](const QString& name, auto preference) {
        page->addRow(name, {controls.choice(name, preference)});
    };
    addChoice(u"Theme"_s, &WorkspacePreferences::theme);
    addChoice(u"Accent"_s, &WorkspacePreferences::accent);
    addChoice(u"Result density"_s, &WorkspacePreferences::resultDensity);
    page->addRow(u"Launcher opacity"_s, controls.opacity(u"Launcher opacity"_s));
    page->add(new Label(Label::Kind::quiet,
        u"Opacity is intentionally bounded between 72% and 100% for readability. The setting applies to the main "
        "Launcher only; AI and workflow windows remain fully opaque for clear text and controls."_s));
    return page;
}
