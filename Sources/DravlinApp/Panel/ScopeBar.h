#pragma once

#include "Commands/CommandDescriptor.h"

#include <QScrollArea>

class UnifiedLauncherModel;

// The families of results as buttons, and what else is one click away. Scrolls where there isn't room for all.
class ScopeBar : public QScrollArea {
    Q_OBJECT

public:
    explicit ScopeBar(UnifiedLauncherModel& model);

Q_SIGNALS:
    void commandRequested(const CommandID& command);

protected:
    void wheelEvent(QWheelEvent* event) override;

private:
    void showFileButtons();

    UnifiedLauncherModel& m_model;
    QList<QWidget*> m_fileButtons; // of the file scope alone
};
