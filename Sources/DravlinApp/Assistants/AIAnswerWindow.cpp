#include "Assistants/AIAnswerWindow.h"

#include "Assistants/AIFailure.h"
#include "Look/Controls.h"
#include "Look/FormerPlace.h"
#include "Look/Label.h"
#include "Look/Page.h"
#include "Look/TextWell.h"
#include "Look/Windows.h"
#include "Text/Words.h"

#include <QBoxLayout>

using namespace Qt::StringLiterals;

namespace {

constexpr int contentWidth = 580;
constexpr int answerHeight = 260;
constexpr int statusHeight = 34; // two lines, for a failure with its reason

}

AIAnswerWindow::AIAnswerWindow(const QString& question, const Surroundings& surroundings)
    : Dialog(nullptr, u"AI Response"_s), m_surroundings(surroundings), m_status(new StatusLine),
      m_question(Controls::field(u"Question"_s)), m_answer(new TextWell(u"Response"_s, TextWell::Kind::readOnly))
{
    m_question->setText(question);
    m_question->setCursorPosition(0);
    m_answer->setFixedHeight(answerHeight);
    m_status->setMinimumHeight(statusHeight);
    auto* const column = new QVBoxLayout;
    column->setSpacing(8);
    column->addWidget(new Label(Label::Kind::title, u"AI Response"_s));
    column->addWidget(m_question);
    column->addWidget(m_answer);
    column->addWidget(m_status);
    setContent(column);

    const auto copy = [this] {
        m_surroundings.copy(m_answer->text());
        m_surroundings.closed({});
    };
    m_copy = addButton(u"Copy"_s, [this, copy] { answer(copy); });
    m_ask = addButton(u"Ask"_s, [this] { ask(); });
    addButton(u"Close"_s, {});
    whenUserLeaves(*this, [this] { makeWay(*this); });
    present(
        contentWidth, [this] { m_surroundings.closed(m_answer->text().isEmpty() ? m_question->text() : QString()); });
    ask();
}

void AIAnswerWindow::ask()
{
    const auto question = trimmedUnlessBlank(m_question->text());
    if (!question)
        return;
    m_question->setReadOnly(true);
    m_question->deselect();
    m_question->setFocus();
    m_copy->setEnabled(false);
    offer(*m_copy);
    const QString waiting = u"Waiting for AI response…"_s;
    m_status->sayWhileWorking(waiting);
    m_surroundings.errand.mention(waiting);
    const auto work = [question = *question, execution = m_surroundings.execution](
                          std::stop_token stop) { return execution->ask(question, {}, stop); };
    m_request =
        Background::run(this, Background::Kind::longWait, work, std::bind_front(&AIAnswerWindow::receive, this));
}

void AIAnswerWindow::receive(std::future<AIProviderResponse> outcome)
{
    try {
        const AIProviderResponse response = outcome.get();
        m_copy->setEnabled(true);
        m_status->say("Model: "_L1 + response.model);
        // The arrows scroll it, and a screen reader reads it, once it has told the status.
        m_answer->setFocus();
        m_answer->setText(response.text);
        tellEnding(u"AI response received"_s);
    } catch (const std::exception& error) {
        const QString noProvider = u"No ready AI provider. Open AI Providers to configure one."_s;
        const QString failure = AIFailure::sentence(error,
            {{AIExecutionError::noReadyProvider, noProvider},
                {AIExecutionError::invalidPrompt, AIFailure::questionTooLong}});
        m_status->say(failure);
        tellEnding(failure.simplified()); // the launcher has one line
        m_question->setReadOnly(false);
        m_question->setFocus();
        offer(*m_ask);
    }
}

void AIAnswerWindow::tellEnding(const QString& sentence)
{
    if (Keyboard::now().hasLeft(this))
        m_surroundings.errand.tell(sentence);
    else
        m_surroundings.errand.mention(sentence);
}

void AIAnswerWindow::offer(QPushButton& button)
{
    m_ask->setVisible(&button == m_ask);
    m_copy->setVisible(&button == m_copy);
    button.setDefault(true);
}
