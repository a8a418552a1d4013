#pragma once

#include "Actions/CommandDispatch.h"
#include "DravlinAI/AITesting.h"
#include "DravlinApp/Actions/TestLauncher.h"
#include "DravlinApp/Dialogs.h"
#include "Look/Page.h"

#include <atomic>

// A launcher with AI, and a model server that answers "Answer 1", "Answer 2" and so on unless a test has other plans.
class AssistantTesting : public AITesting {
protected:
    void TearDown() override
    {
        for (QWidget* const window : QApplication::topLevelWidgets()) {
            if (qobject_cast<Dialog*>(window) && !window->parent())
                window->deleteLater();
        }
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    void run(const QString& command, const std::optional<QString>& argument = std::nullopt)
    {
        CommandRequest request{{}, argument};
        request.command.id = {command};
        performCommand(launcher, request);
    }

    static Page& page(const QString& title)
    {
        for (QWidget* const window : QApplication::topLevelWidgets()) {
            if (auto* const found = qobject_cast<Page*>(window); found && found->windowTitle() == title)
                return *found;
        }
        throw std::runtime_error("No page is titled " + title.toStdString());
    }

    template <typename Control>
    static Control& control(const Page& page, const QString& name)
    {
        for (Control* const found : page.findChildren<Control*>()) {
            if (found->accessibleName() == name || found->property("text") == name)
                return *found;
        }
        throw std::runtime_error("The page has nothing named " + name.toStdString());
    }

    static testing::AssertionResult says(const Page& page, const QString& status)
    {
        for (const QWidget* const child : page.findChildren<QWidget*>()) {
            const auto* const line = dynamic_cast<const StatusLine*>(child);
            if (!line)
                continue;
            if (QTest::qWaitFor([&] { return line->text() == status; }, 30'000))
                return testing::AssertionSuccess();
            return testing::AssertionFailure() << "it says: " << line->text().toStdString();
        }
        return testing::AssertionFailure() << "it has no status line";
    }

    bool isAsked(qsizetype times) const
    {
        return QTest::qWaitFor([&] { return server.requests().size() == times; }, 30'000);
    }

    std::atomic<int> status = 200;
    std::atomic<bool> isHoldingBack = false;
    std::atomic<int> hangUps = 0; // of clients that didn't wait
    const TestServer server{[this](const TestServer::Request&, TestServer::Client& client) {
        const qsizetype number = server.requests().size();
        while (isHoldingBack) {
            if (!client.pause(std::chrono::milliseconds(5)))
                return void(++hangUps);
        }
        client.answer(status, ModelServer::answer(QStringLiteral("Answer %1").arg(number)));
    }};
    TestLauncher launcher{services()};

private:
    LauncherServices services() const
    {
        LauncherServices services;
        services.aiProviderCoordinator = providers;
        services.aiExecutionCoordinator = execution;
        return services;
    }
};
