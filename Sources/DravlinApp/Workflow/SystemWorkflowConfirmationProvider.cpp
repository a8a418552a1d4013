#include "Workflow/SystemWorkflowConfirmationProvider.h"

#include "Background/BoundedStream.h"
#include "Look/Alert.h"
#include "Wayland/WaylandDesktop.h"
#include "Workflows/WorkflowArgumentPolicy.h"

#include <QCoreApplication>
#include <QTimer>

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

SystemWorkflowConfirmationProvider::SystemWorkflowConfirmationProvider(
    const ValidatedWorkflowPlan& plan, const QPointer<QWidget>& owner, const Errand& started)
    : m_workflowName(plan.workflow.name), m_owner(owner), m_started(started),
      m_questionsLeft(std::ranges::count_if(plan.steps, [](const ValidatedWorkflowStep& step) {
          return step.action.confirmation != WorkflowConfirmationRequirement::none;
      }))
{
}

bool SystemWorkflowConfirmationProvider::confirm(const ValidatedWorkflowStep& step, std::stop_token stop)
{
    const QString text = u"“%1” wants to run %2.%3\n\nDravlin will not run this action unless you choose Allow."_s.arg(
        m_workflowName, step.action.title, targetOf(step));
    const auto question = std::make_shared<Question>();
    const bool isAwaited = !m_awaitsNext.hasExpired();
    const bool leadsAway = --m_questionsLeft == 0 && step.action.opensSomething();
    onMainThread([question, text, isAwaited, leadsAway, owner = m_owner, started = m_started] {
        const auto allow = [question, leadsAway, started] {
            // Else the launcher would have the keyboard once more, and Xfce's window manager would then refuse it to a
            // program that was asked for before that.
            if (leadsAway)
                started.makeWay();
            // KWin refuses it likewise until the former window has got it back, which happens right after this.
            const auto pause = leadsAway && !isWaylandDesktop() ? 100ms : 0ms;
            QTimer::singleShot(pause, [question] { question->answers.send(true); });
        };
        question->alert = Alert::open(owner,
            {.title = u"Allow Workflow Action?"_s,
                .text = text,
                .buttons = {{u"Allow"_s, allow}, {u"Cancel"_s}},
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
