#pragma once

#include <QWidget>

class LauncherView;
class QDialog;
class UnifiedLauncherModel;

// The launcher's window. It floats in the middle of the screen, in front of all others and on every desktop.
class LauncherPanel : public QWidget {
public:
    explicit LauncherPanel(UnifiedLauncherModel& model);

    LauncherView& view() const { return *m_view; }

    // Brings it to the screen where the user is, with the keyboard in its search field.
    void present();
    // Not where it has made way and another window may cover it.
    bool isInFront() const;
    // The form or question that waits for the user, who is in none. Whoever is in the launcher goes back to a question
    // alone, and only to one that would close with it. A launcher in front goes before a form.
    QWidget* openDialog() const;
    // Whether it shows a question that would close with it.
    bool isAsking() const;

protected:
    bool eventFilter(QObject* handle, QEvent* event) override;
    void moveEvent(QMoveEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    void followPreferences();
    void center(); // of the screen where the user is
    void letDesktopPlace();
    void moveToMiddle(const QScreen& screen);
    QList<QDialog*> questions() const; // those that close with it, and file dialogs

    UnifiedLauncherModel& m_model;
    LauncherView* const m_view;
    bool m_isToFindMiddle = false; // of the display that the desktop brings it to
};
