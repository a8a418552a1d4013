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

    explicit TestLauncher(const LauncherServices& services = {}) : m_model(services, launcherSources)
    {
        const auto follow = [this](void (UnifiedLauncherModel::*request)(), void (TestLauncher::*act)()) {
            QObject::connect(&m_model, request, &m_model, [this, act] { (this->*act)(); });
        };
        follow(&UnifiedLauncherModel::showRequested, &TestLauncher::show);
        follow(&UnifiedLauncherModel::hideRequested, &TestLauncher::hide);
        follow(&UnifiedLauncherModel::returnRequested, &TestLauncher::dismiss);
        follow(&UnifiedLauncherModel::keyboardRequested, &TestLauncher::takeKeyboardBack);
        takeKeyboardBack();
    }

    UnifiedLauncherModel& model() override { return m_model; }
    QWidget& window() override { return m_window; }
    std::optional<ApplicationWindow> previousWindow() const override { return target; }
    void prepareForDedicatedToolWindow() override { hide(); }

    void takeKeyboardBack() { become(State::open); }
    void hide() { become(State::hidden); }
    void dismiss() { become(State::dismissed); }
    void show() // as the user does
    {
        m_model.resetForPresentation();
        takeKeyboardBack();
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
    void become(State next)
    {
        state = next;
        m_model.setSeen(state == State::open);
    }
    std::any& placeOfKept(QLatin1StringView name) override { return m_toolWindows[name]; }

    UnifiedLauncherModel m_model;
    QWidget m_window;
    std::map<QString, std::any> m_toolWindows;
};
