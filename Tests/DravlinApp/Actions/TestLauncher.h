#pragma once

#include "Actions/LauncherContext.h"
#include "Queries/LauncherSources.h"
#include "Support/Testing.h"

#include <QTest>
#include <QWidget>

// The real model in place of the whole panel, for tests of commands and rows. It notes how it was asked to leave.
class TestLauncher final : public LauncherContext {
public:
    enum class State { open, hidden, dismissed };

    explicit TestLauncher(const LauncherServices& services = {}) : m_model(services, launcherSources) { }

    UnifiedLauncherModel& model() override { return m_model; }
    QWidget& window() override { return m_window; }
    void hide() override { state = State::hidden; }
    void dismiss() override { state = State::dismissed; }
    void takeKeyboardBack() override { state = State::open; }
    void say(const QString& message) override
    {
        if (state != State::open)
            show();
        m_model.setStatusMessage(message);
    }
    void leaveWord(const QString& message) override
    {
        m_model.setStatusMessage(message);
        m_unread = state == State::open ? std::nullopt : std::optional(message);
    }
    void sendWord(const QString& message) override { leaveWord(message); }
    std::optional<ApplicationWindow> previousWindow() const override { return target; }
    void prepareForDedicatedToolWindow() override { state = State::hidden; }

    // As the user does. What was said since it closed is forgotten, unless it was left for them.
    void show()
    {
        state = State::open;
        m_model.resetForPresentation();
        if (m_unread)
            m_model.setStatusMessage(std::exchange(m_unread, std::nullopt));
    }

    // Waits until that is the status, and the list has settled.
    testing::AssertionResult says(const QString& message) const
    {
        if (QTest::qWaitFor([&] { return m_model.statusMessage() == message && !m_model.isLoading(); }, 30'000))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "it says: " << m_model.statusMessage().value_or(QString()).toStdString();
    }

    State state = State::open;
    std::optional<ApplicationWindow> target;

private:
    std::any& placeOfKept(QLatin1StringView name) override { return m_toolWindows[name]; }

    UnifiedLauncherModel m_model;
    QWidget m_window;
    std::optional<QString> m_unread;
    std::map<QString, std::any> m_toolWindows;
};
