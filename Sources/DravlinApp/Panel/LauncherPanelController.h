#pragma once

#include "Actions/LauncherContext.h"
#include "Look/FormerPlace.h"
#include "Panel/LauncherPanel.h"

#include <map>

enum class LauncherAction;
struct KeyChord;

// The launcher as the user meets it: it comes to the front, takes the keyboard, hands on what is asked of it, and gives
// the keyboard back to the window that had it before.
class LauncherPanelController final : public QObject, public LauncherContext {
    Q_OBJECT

public:
    explicit LauncherPanelController(const LauncherServices& services);

    void answer(LauncherCall call);
    void show() { answer(LauncherCall::other); }
    void toggle(); // for the launcher's hot key
    void hide(); // another window has the keyboard now
    void dismiss(); // the user goes on where they were before

    UnifiedLauncherModel& model() override { return m_model; }
    LauncherPanel& window() override { return m_panel; }
    std::optional<ApplicationWindow> previousWindow() const override { return FormerPlace::program(); }
    std::optional<ApplicationWindow> pasteTarget() const override { return FormerPlace::pasteTarget(); }
    void prepareForDedicatedToolWindow() override;

Q_SIGNALS:
    void shown();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    std::any& placeOfKept(QLatin1StringView name) override { return m_toolWindows[name]; }
    void comeOutOfOverview(); // GNOME's, which leaves the keyboard to the launcher, but covers it
    void identifyPreviousWindow(); // whose application may have been installed a moment ago
    bool press(const KeyChord& chord); // answers whether the launcher has a use for it
    void act(LauncherAction action, const UnifiedLauncherResult& row);
    void moveSelection(int offset);

    UnifiedLauncherModel m_model;
    LauncherPanel m_panel;
    bool m_isComposing = false; // with an input method
    std::optional<quint32> m_workspace; // where the user was last seen
    Background::Task m_identifying;
    Background::Task m_leavingOverview;
    std::map<QString, std::any> m_toolWindows; // end before the model, which they may follow
};
