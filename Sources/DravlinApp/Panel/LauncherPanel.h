#pragma once

#include "Panel/LauncherCall.h"

#include <QWidget>

struct Keyboard;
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
    LauncherMoment momentOf(const Keyboard& keyboard) const;
    // Whether it shows a question that would close with it.
    bool isAsking() const;
    // The latest that is open. One that would close with the launcher goes before others.
    QDialog* openQuestion() const;

protected:
    bool eventFilter(QObject* handle, QEvent* event) override;
    void moveEvent(QMoveEvent* event) override;
    void changeEvent(QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    void followPreferences();
    void center(); // of the screen where the user is
    void letDesktopPlace();
    void moveToMiddle(const QScreen& screen);

    UnifiedLauncherModel& m_model;
    LauncherView* const m_view;
    bool m_isToFindMiddle = false; // of the display that the desktop brings it to
};
