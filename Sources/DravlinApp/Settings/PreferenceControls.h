#pragma once

#include "Look/Controls.h"
#include "Look/Page.h"
#include "Workspace/WorkspacePreferences.h"

class UnifiedLauncherModel;

// Makes controls that each stand for one preference. A control follows its preference, wherever that is changed, and
// changes no other one. Where a change can't be saved, the control goes back and the status line says so.
class PreferenceControls {
public:
    PreferenceControls(UnifiedLauncherModel& model, StatusLine& status) : m_model(&model), m_status(&status) { }

    QCheckBox* checkBox(const QString& title, bool WorkspacePreferences::*preference) const;
    // A slider, and its value in words.
    QList<QWidget*> opacity(const QString& name) const;

    template <typename Choice>
    QComboBox* choice(const QString& name, Choice WorkspacePreferences::*preference) const
    {
        QStringList items;
        for (const Choice each : allCases<Choice>())
            items.append(displayName(each));
        QComboBox* const control = Controls::choice(name, items, [controls = *this, preference](int index) {
            controls.change([&](WorkspacePreferences& changed) { changed.*preference = Choice(index); });
        });
        control->setMinimumWidth(150); // one below the other, they end alike
        follow(control, [=](const WorkspacePreferences& now) { control->setCurrentIndex(int(now.*preference)); });
        return control;
    }

private:
    void follow(QWidget* control, const std::function<void(const WorkspacePreferences& now)>& show) const;
    void change(const std::function<void(WorkspacePreferences& changed)>& edit) const;

    UnifiedLauncherModel* m_model;
    StatusLine* m_status;
};
