#pragma once

#include "Actions/BuiltinCommands.h"
#include "Actions/CommandDispatch.h"
#include "Commands/CommandRegistry.h"
#include "DravlinAI/AITesting.h"
#include "DravlinApp/Actions/TestLauncher.h"
#include "DravlinApp/Dialogs.h"
#include "DravlinApp/OpenPage.h"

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
        services.commands = std::make_shared<CommandRegistry>(BuiltinCommands::prototype());
        services.aiProviderCoordinator = providers;
        services.aiExecutionCoordinator = execution;
        return services;
    }
};
