#include "Assistants/AIConversationController.h"

#include "Assistants/AIFailure.h"
#include "Look/Controls.h"
#include "Look/TextWell.h"
#include "Look/Typing.h"
#include "Requests/AIConversationPolicy.h"

#include <QScrollBar>
#include <QShortcut>

using namespace Qt::StringLiterals;
using Mode = AIConversationController::Mode;

namespace {

struct Words {
    QString title, sentence, placeholder, send, speaker, waiting, answered;
};

Words wordsOf(Mode mode)
{
    if (mode == Mode::chat) {
        return {.title = u"AI Chat"_s,
            .sentence = u"Conversation stays in this window unless you send a message."_s,
            .placeholder = u"Message AI"_s,
            .send = u"Send"_s,
            .speaker = u"AI"_s,
            .waiting = u"Waiting for response…"_s,
            .answered = u"Response received"_s};
    }
    return {.title = u"AI Agent Planner"_s,
        .sentence =
            u"Planning only. Dravlin will not execute apps, files, shell commands, or system actions from this agent."_s,
        .placeholder = u"Describe what you want planned"_s,
        .send = u"Plan"_s,
        .speaker = u"Planner"_s,
        .waiting = u"Preparing plan…"_s,
        .answered = u"Plan ready — no actions were executed"_s};
}

Page::Description pageOf(const Words& words)
{
    return {words.title, words.title, words.sentence, {760, 600}, QSize(560, 420)};
}

// What goes to the provider: the last of the messages, and before it only questions with their answers. Many models
// refuse two messages of one side in a row.
QList<AIChatMessage> inTurns(const QList<AIChatMessage>& messages)
{
    QList<AIChatMessage> turns;
    for (const AIChatMessage& message : messages) {
        if (!turns.isEmpty() && turns.last().role == message.role)
            turns.removeLast();
        if (!turns.isEmpty() || message.role == AIChatRole::user)
            turns.append(message);
    }
    return turns;
}

// Whether a provider may get the last of the messages, with those before it.
bool hasRoomFor(const QList<AIChatMessage>& conversation, Mode mode)
{
    QList<AIChatMessage> messages = inTurns(conversation);
    if (mode == Mode::agentPlanner) {
        const QString goal = messages.takeLast().content;
        messages = AIExecutionCoordinator::planConversation(goal, messages);
    }
    return AIConversationPolicy::hasRoomFor(messages);
}

// To the last of the messages. Nothing for a plan that would be more than a text.
std::optional<QString> replyTo(const QList<AIChatMessage>& conversation, Mode mode,
    const AIExecutionCoordinator& execution, const std::stop_token& stop)
{
    QList<AIChatMessage> messages = inTurns(conversation);
    if (mode == Mode::chat)
        return execution.chat(messages, {}, stop).text;
    const QString goal = messages.takeLast().content;
    const AIAgentPlan plan = execution.plan(goal, messages, {}, stop);
    return plan.toolExecutionAllowed ? std::nullopt : std::optional(plan.text);
}

}

AIConversationController::AIConversationController(std::shared_ptr<AIExecutionCoordinator> execution, Mode mode)
    : m_execution(std::move(execution)), m_mode(mode), m_page(pageOf(wordsOf(mode)))
{
    const Words words = wordsOf(mode);
    const auto clear = [this] {
        // A text that has no room until then is still to be sent.
        const bool isNext = !m_messages.isEmpty() && !hasRoomFor(conversationWith(m_input->text().trimmed()), m_mode);
        reset();
        if (!isNext)
            m_input->clear();
    };
    m_transcript = m_page.add(new TextWell(u"Conversation"_s, TextWell::Kind::readOnly));
    m_status = m_page.add(new StatusLine);
    m_input = Controls::field(words.placeholder, words.placeholder);
    m_controls = {
        m_input, Controls::defaultButton(words.send, [this] { send(); }), Controls::button(u"Clear"_s, clear)};
    m_page.addRow(m_controls);
    leadTypingTo(*m_input);

    // A long answer shows its end, and the keyboard stays in the field.
    const auto scroll = [this](QAbstractSlider::SliderAction action) {
        return [this, action] { m_transcript->verticalScrollBar()->triggerAction(action); };
    };
    new QShortcut(Qt::Key_PageUp, &m_page, scroll(QAbstractSlider::SliderPageStepSub));
    new QShortcut(Qt::Key_PageDown, &m_page, scroll(QAbstractSlider::SliderPageStepAdd));
}

void AIConversationController::show(const Opening& opening)
{
    if (opening.reset)
        reset();
    m_page.present(m_input);
    if (!opening.initialPrompt)
        return;
    m_input->setText(*opening.initialPrompt);
    if (opening.autoSend)
        send();
}

void AIConversationController::send()
{
    const QString text = m_input->text().trimmed();
    if (m_isWaiting || text.isEmpty())
        return;
    if (!hasRoomFor({{AIChatRole::user, text}}, m_mode)) // which no clearing would mend
        return m_status->say(AIFailure::questionTooLong);
    const QList<AIChatMessage> messages = conversationWith(text);
    if (!hasRoomFor(messages, m_mode))
        return m_status->say(u"Conversation limit reached. Clear the chat to continue."_s);

    m_messages = messages;
    m_input->clear();
    render();
    setWaiting(true);
    m_status->sayWhileWorking(wordsOf(m_mode).waiting);
    const auto ask = [messages, mode = m_mode, execution = m_execution](
                         std::stop_token stop) { return replyTo(messages, mode, *execution, stop); };
    m_request = Background::run(
        &m_page, Background::Kind::longWait, ask, std::bind_front(&AIConversationController::receive, this));
}

QList<AIChatMessage> AIConversationController::conversationWith(const QString& text) const
{
    const bool isSentAgain =
        !m_messages.isEmpty() && m_messages.last().role == AIChatRole::user && m_messages.last().content == text;
    return isSentAgain ? m_messages : m_messages + QList<AIChatMessage>(1, {AIChatRole::user, text});
}

void AIConversationController::receive(std::future<std::optional<QString>> reply)
{
    setWaiting(false);
    try {
        const std::optional<QString> text = reply.get();
        if (!text)
            return m_status->say(u"Planner safety boundary blocked the response."_s);
        m_messages.append({AIChatRole::assistant, *text});
        m_messages = m_messages.last(std::min(m_messages.size(), AIConversationPolicy::maximumVisibleMessages));
        render();
        m_status->say(wordsOf(m_mode).answered);
    } catch (const std::exception& error) {
        m_status->say(AIFailure::sentence(error, {{AIExecutionError::noReadyProvider, AIFailure::noReadyProvider}}));
        m_input->setText(m_messages.last().content); // to be sent again, or typed over
        m_input->selectAll();
    }
}

void AIConversationController::reset()
{
    m_request.cancel();
    m_messages.clear();
    render();
    m_status->say({});
    setWaiting(false);
}

void AIConversationController::setWaiting(bool isWaiting)
{
    m_isWaiting = isWaiting;
    for (QWidget* const control : std::as_const(m_controls))
        control->setEnabled(!isWaiting);
    if (!isWaiting)
        m_input->setFocus();
}

void AIConversationController::render()
{
    using Voice = TextWell::Passage::Voice;
    const QString speakers[] = {u"System"_s, u"You"_s, wordsOf(m_mode).speaker}; // by AIChatRole
    QList<TextWell::Passage> passages;
    for (const AIChatMessage& message : std::as_const(m_messages)) {
        passages.append({message.role == AIChatRole::user ? Voice::user : Voice::other,
            speakers[std::size_t(message.role)], message.content});
    }
    m_transcript->setPassages(passages);
}
