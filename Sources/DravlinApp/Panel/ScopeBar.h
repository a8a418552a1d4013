#pragma once

#include "Commands/CommandDescriptor.h"

#include <QWidget>

class UnifiedLauncherModel;

// The families of results as buttons, and what else is one click away. The scopes scroll where there
// isn't room for all.
class ScopeBar : public QWidget {
    Q_OBJECT

public:
    explicit ScopeBar(UnifiedLauncherModel& model);

Q_SIGNALS:
    void commandRequested(const CommandID& command);
};
