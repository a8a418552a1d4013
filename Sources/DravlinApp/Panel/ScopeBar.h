#pragma once

#include <QScrollArea>

class UnifiedLauncherModel;

// The families of results as buttons, and what else is one click away. Scrolls where there isn't room for all.
class ScopeBar : public QScrollArea {
    Q_OBJECT

public:
    explicit ScopeBar(UnifiedLauncherModel& model);

Q_SIGNALS:
    void emojiPickerRequested();
    void searchFolderRequested();
    void searchLocationsRequested();

protected:
    void wheelEvent(QWheelEvent* event) override;

private:
    void showFileButtons();

    UnifiedLauncherModel& m_model;
    QList<QWidget*> m_fileButtons; // of the file scope alone
};
