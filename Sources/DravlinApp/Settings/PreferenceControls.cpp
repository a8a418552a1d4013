#include "Settings/PreferenceControls.h"

#include "Launcher/PreferenceChanges.h"
#include "Look/Label.h"

using namespace Qt::StringLiterals;

QCheckBox* PreferenceControls::checkBox(const QString& title, bool WorkspacePreferences::*preference) const
{
    QCheckBox* const control = Controls::checkBox(title, [controls = *this, preference](bool isOn) {
        controls.change([&](WorkspacePreferences& changed) { changed.*preference = isOn; });
    });
    follow(control, [=](const WorkspacePreferences& now) {
        const QSignalBlocker blocker(control);
        control->setChecked(now.*preference);
    });
    return control;
}

QList<QWidget*> PreferenceControls::opacity(const QString& name) const
{
    const auto percent = [](double opacity) { return int(opacity * 100); };
    QSlider* const slider = Controls::slider(
        name, percent(LauncherOpacity::minimum), percent(LauncherOpacity::maximum), [controls = *this](int value) {
            controls.change([&](WorkspacePreferences& changed) { changed.launcherOpacity = value / 100.0; });
        });
    auto* const label = new Label(Label::Kind::quiet, u"100%"_s);
    label->setWordWrap(false);
    label->setFixedWidth(label->sizeHint().width());
    follow(slider, [=](const WorkspacePreferences& now) {
        const QSignalBlocker blocker(slider);
        slider->setValue(percent(now.launcherOpacity));
        label->setText(QString::number(percent(now.launcherOpacity)) + u'%');
    });
    return {slider, label};
}

void PreferenceControls::follow(QWidget* control, const std::function<void(const WorkspacePreferences&)>& show) const
{
    const auto showPresent = [model = m_model, show] { show(model->workspacePreferences()); };
    QObject::connect(m_model, &UnifiedLauncherModel::preferencesChanged, control, showPresent);
    showPresent();
}

void PreferenceControls::change(const std::function<void(WorkspacePreferences&)>& edit) const
{
    WorkspacePreferences changed = m_model->workspacePreferences();
    edit(changed);
    m_status->say({});
    replaceWorkspacePreferences(*m_model, changed, m_status->sayLater());
    if (m_model->workspacePreferences() != changed) // refused at once: the control alone has changed
        Q_EMIT m_model->preferencesChanged();
}
