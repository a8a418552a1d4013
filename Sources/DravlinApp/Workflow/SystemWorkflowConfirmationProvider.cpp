#include "Workflow/SystemWorkflowConfirmationProvider.h"

#include "Background/BoundedStream.h"
#include "Look/Alert.h"
#include "Workflows/WorkflowArgumentPolicy.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct Question {
    BoundedStream<bool> answers{1};
    QPointer<Alert> alert; // for the main thread alone
};

void onMainThread(const std::function<void()>& act)
{
    QMetaObject::invokeMethod(QCoreApplication::instance(), act, Qt::QueuedConnection);
}

// What the step would touch.
QString targetOf(const ValidatedWorkflowStep& step)
{
    const QMap<QString, QString>& arguments = step.step.arguments;
    if (step.action.id == WorkflowActions::openURL) {
        const auto address = WorkflowArgumentPolicy::webAddress(arguments.value(u"url"_s));
        return address ? "\nDestination: "_L1 + address->components().host.value() : QString();
    }
    if (step.action.id == WorkflowActions::openFile)
        return "\nFile: "_L1 + arguments.value(u"path"_s);
    if (step.action.id == WorkflowActions::applyLayout) {
        return "\nApplication: "_L1 + arguments.value(u"bundleIdentifier"_s) + "\nLayout: "_L1
            + arguments.value(u"layoutID"_s);
    }
    return {};
}

}

bool SystemWorkflowConfirmationProvider::confirm(const ValidatedWorkflowStep& step, std::stop_token stop)
{
    const QString text = u"“%1” wants to run %2.%3\n\nDravlin will not run this action unless you choose Allow."_s.arg(
        m_workflowName, step.action.title, targetOf(step));
    const auto question = std::make_shared<Question>();
    const bool isAwaited = !m_awaitsNext.hasExpired();
    onMainThread([question, text, isAwaited, owner = m_owner, started = m_started] {
        question->alert = Alert::open(owner,
            {.title = u"Allow Workflow Action?"_s,
                .text = text,
                .buttons = {{u"Allow"_s, [question] { question->answers.send(true); }}, {u"Cancel"_s}},
                .cancelled = [question] { question->answers.send(false); },
                .comesLate = !isAwaited,
                .leavesKeyboard = !isAwaited && started.isOver(),
                .bond = Alert::Bond::loose});
    });
    const auto answer = question->answers.next(stop);
    if (!answer) {
        onMainThread([question] {
            if (question->alert)
                question->alert->reject();
        });
    }
    m_awaitsNext.setRemainingTime(400ms); // before anybody can have gone on elsewhere, and typed there
    return answer.value_or(false);
}
