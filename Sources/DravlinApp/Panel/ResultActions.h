#pragma once

#include "Desktop/ApplicationWindows.h"
#include "Panel/LauncherAction.h"

#include <QObject>

class UsageStore;

// Does with a row of the launcher what the user asked for. What became of it stands in the model's status text, unless
// the launcher goes.
class ResultActions : public QObject {
    Q_OBJECT

public:
    explicit ResultActions(UnifiedLauncherModel& model) : m_model(model) { }

    // Texts and files are pasted into the target.
    void perform(LauncherAction action, const UnifiedLauncherResult& result, const ApplicationWindow& target);

Q_SIGNALS:
    void hideRequested(); // another window has the keyboard now
    void dismissRequested(); // the user goes on where they were before
    void commandRequested(const CommandID& command);

private:
    struct Delivery;

    void perform(LauncherAction action, const StoredClipboardItem& item, const ApplicationWindow& target);
    void perform(LauncherAction action, const ApplicationSearchMatch& match, const ApplicationWindow& target);
    void perform(LauncherAction action, const FileSearchMatch& match, const ApplicationWindow& target);
    void perform(LauncherAction action, const CalculationResult& result, const ApplicationWindow& target);
    void perform(LauncherAction action, const DeveloperUtilityResult& result, const ApplicationWindow& target);
    void perform(LauncherAction action, const CommandDescriptor& command, const ApplicationWindow& target);
    void performOnText(
        LauncherAction action, const QString& text, const QString& label, const ApplicationWindow& target);

    void toggle(LauncherAction mark, UsageStore& usage, const QString& key);
    void open(const QString& name, const std::function<void()>& open, const std::function<void()>& recordUse);
    void paste(const Delivery& delivery, const ApplicationWindow& target);
    void copyText(const QString& text, const QString& success, const QString& failure);

    UnifiedLauncherModel& m_model;
};
