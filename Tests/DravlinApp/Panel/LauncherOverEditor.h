#pragma once

#include "DravlinApp/Launcher/LauncherTesting.h"
#include "Panel/LauncherPanelController.h"

#include <QProcess>

class Form;

// The launcher over another program, whose title says what is in its only field: "[]" as long as that is empty.
class LauncherOverEditor : public LauncherTesting {
protected:
    LauncherOverEditor() { startEditor(m_editor); }
    ~LauncherOverEditor() override;

    static void startEditor(QProcess& editor);

    // What a person at the keyboard does.
    static QString xdotool(const QStringList& arguments);
    static void press(const QString& chord) { xdotool({QStringLiteral("key"), chord}); }

    void open();
    Form& openHalfFilledForm(); // as a command of the launcher does; titled "New Note"

    // All of these wait until it is so.
    static bool isActive(const QString& title);
    static bool hasKeyboard(const QWidget& window);
    static bool isInFront(const QWidget& window);
    bool isClosed();

    QProcess m_editor;
    LauncherPanelController m_launcher{services()};
    UnifiedLauncherModel& m_model = m_launcher.model();
};
