#include "Assistants/ScreenAwarenessController.h"

#include "Assistants/AIFailure.h"
#include "Editors/DesktopErrands.h"
#include "Look/Controls.h"
#include "Look/Label.h"
#include "Look/TextWell.h"
#include "Look/Typing.h"
#include "Requests/AIAdvancedContextPolicy.h"

using namespace Qt::StringLiterals;

namespace {

QString sentenceFor(const std::exception& error)
{
    const auto* const own = dynamic_cast<const Error<ScreenContextCaptureError>*>(&error);
    if (own && own->kind == ScreenContextCaptureError::targetUnavailable)
        return u"The previously active app has no capturable window."_s;
    if (own && own->kind == ScreenContextCaptureError::noRecognizedText)
        return u"No readable text was found."_s;
    qWarning("A window can't be read: %s", error.what());
    return u"Screen context capture failed safely. No screen image was retained or sent."_s;
}

}

ScreenAwarenessController::ScreenAwarenessController(std::shared_ptr<AIExecutionCoordinator> execution)
    : m_execution(std::move(execution)),
      m_page({.title = u"Screen Context"_s,
          .heading = u"Screen Context"_s,
          .sentence = u"Dravlin captures one target window only when requested, extracts text locally with OCR, "
                      "discards the image, and lets you review the text before any AI request."_s,
          .size = {800, 720},
          .minimumSize = QSize(600, 540)})
{
    m_source = m_page.add(new Label(Label::Kind::strong, u"No screen captured yet"_s));
    m_context = m_page.add(new TextWell(u"Recognized text"_s, TextWell::Kind::readOnly));
    m_question = m_page.add(Controls::field(u"Question"_s, u"Optional question about this screen"_s));
    m_page.add(new Label(Label::Kind::strong, u"AI response"_s));
    m_response = m_page.add(new TextWell(u"AI response"_s, TextWell::Kind::readOnly));
    m_status = m_page.add(new StatusLine(invitation()));
    m_capture = Controls::button(u"Capture Screen Context"_s, [this] { capture(); });
    m_analyze = Controls::button(u"Analyze with AI"_s, [this] { analyze(); });
    m_copy = Controls::button(u"Copy OCR Text"_s, [this] { copy(); });
    m_page.addRow({m_capture, m_analyze, m_copy});
    leadTypingTo(*m_question);
    setBusy(false);
    QObject::connect(&m_page, &Page::closed, &m_page, [this] {
        m_question->selectAll(); // the next one replaces it
        callOff();
    });
}

void ScreenAwarenessController::show(
    const std::optional<ApplicationWindow>& target, const std::optional<QString>& initialQuestion)
{
    if (m_target != target && !m_isBusy)
        m_status->say(invitation()); // whatever it says is about the other window
    m_target = target;
    if (initialQuestion && !initialQuestion->trimmed().isEmpty())
        m_question->setText(*initialQuestion);
    letReturnTakeNextStep();
    m_page.present(m_question);
}

void ScreenAwarenessController::capture()
{
    m_captured = m_target;
    m_snapshot.reset();
    m_context->setText({});
    m_response->setText({});
    setBusy(true);
    m_status->sayWhileWorking(u"Capturing one window and extracting text locally…"_s);
    const auto read = [target = m_target](
                          std::stop_token stop) { return ScreenContextCaptureService::capture(target, stop); };
    m_task = Background::run(
        &m_page, Background::Kind::longWait, read, std::bind_front(&ScreenAwarenessController::receiveText, this));
}

void ScreenAwarenessController::receiveText(std::future<ScreenContextSnapshot> snapshot)
{
    try {
        m_snapshot = snapshot.get();
        QStringList names{m_snapshot->applicationName, m_snapshot->windowTitle};
        names.removeAll(QString());
        m_source->setText(names.join(u" — "_s));
        for (TextWell* const well : {m_context, m_response})
            well->setSecret(m_snapshot->isSecret); // the answer may quote the text
        m_context->setText(m_snapshot->ocrText);
        m_status->say(invitation());
    } catch (const std::exception& error) {
        m_status->say(sentenceFor(error));
    }
    setBusy(false);
}

void ScreenAwarenessController::analyze()
{
    const QString question = m_question->text().trimmed();
    if (question.toUtf8().size() > AIAdvancedContextPolicy::maximumScreenQuestionBytes)
        return m_status->say(u"The question is too large for one screen-context request."_s);
    m_response->setText({});
    setBusy(true);
    m_status->sayWhileWorking(u"Sending the reviewed OCR text to your selected AI provider…"_s);
    const auto ask = [question, snapshot = *m_snapshot, execution = m_execution](std::stop_token stop) {
        return execution->analyzeScreenContext(
            snapshot.ocrText, question, snapshot.applicationName, snapshot.windowTitle, {}, stop);
    };
    m_task = Background::run(
        &m_page, Background::Kind::longWait, ask, std::bind_front(&ScreenAwarenessController::receiveAnswer, this));
}

void ScreenAwarenessController::receiveAnswer(std::future<AIProviderResponse> response)
{
    try {
        m_response->setText(response.get().text);
        m_status->say(u"Screen analysis ready"_s);
    } catch (const std::exception& error) {
        m_status->say(AIFailure::sentence(error,
            {{AIExecutionError::noReadyProvider, AIFailure::noReadyProvider},
                {AIExecutionError::invalidPrompt, u"Screen context could not be sent safely."_s}},
            u"AI analysis failed safely. The captured image was not retained."_s));
    }
    setBusy(false);
}

void ScreenAwarenessController::copy()
{
    DesktopErrands::copy(*m_status, m_snapshot->ocrText, u"OCR text copied"_s, u"Could not copy the OCR text."_s,
        m_snapshot->isSecret ? DesktopErrands::Text::secret : DesktopErrands::Text::ordinary);
}

void ScreenAwarenessController::callOff()
{
    if (!m_isBusy)
        return;
    m_task.cancel();
    m_status->say(invitation());
    setBusy(false);
}

QString ScreenAwarenessController::invitation() const
{
    if (!m_snapshot) {
        return u"Nothing is captured until you choose Capture Screen Context. Nothing is sent to AI until you choose "
               "Analyze."_s;
    }
    return m_execution ? u"Review the extracted text. It is sent only if you choose Analyze with AI."_s
                       : u"Screen text extracted locally. AI analysis is unavailable until a provider is configured."_s;
}

void ScreenAwarenessController::setBusy(bool isBusy)
{
    if (isBusy)
        m_context->setFocus(); // the others are about to rest, and would hand the keyboard to whatever comes next
    m_isBusy = isBusy;
    m_capture->setEnabled(!isBusy);
    m_question->setEnabled(!isBusy);
    m_analyze->setEnabled(!isBusy && m_snapshot && m_execution);
    m_copy->setEnabled(!isBusy && m_snapshot);
    if (!isBusy)
        m_question->setFocus();
    letReturnTakeNextStep();
}

// Which is another capture when the text on show is that of another window than the user came from.
void ScreenAwarenessController::letReturnTakeNextStep()
{
    const bool isRead = m_snapshot && m_execution && m_captured == m_target;
    m_capture->setDefault(!isRead);
    m_analyze->setDefault(isRead);
}
