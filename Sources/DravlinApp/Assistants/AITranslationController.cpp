#include "Assistants/AITranslationController.h"

#include "Assistants/AIFailure.h"
#include "Base/UserFolders.h"
#include "Editors/DesktopErrands.h"
#include "Look/Controls.h"
#include "Look/Label.h"
#include "Look/TextWell.h"
#include "System/PreferenceSuite.h"
#include "Text/Words.h"

using namespace Qt::StringLiterals;

namespace {

const QString languageKey = u"translation.language"_s;

QString lastLanguage()
{
    try {
        return Json::read<QString>(PreferenceSuite(UserFolders::dravlin).value(languageKey));
    } catch (const Error<JsonError>&) { // there was none yet
        return QLocale().language() == QLocale::Arabic ? u"English"_s : u"Arabic"_s;
    }
}

void keepLanguage(const QString& language)
{
    try {
        PreferenceSuite(UserFolders::dravlin).change([&](Json::Object& values) {
            values[languageKey] = Json::write(language);
        });
    } catch (const Error<FileError>& error) {
        qWarning("The language will be forgotten: %s", error.what());
    }
}

}

AITranslationController::AITranslationController(std::shared_ptr<AIExecutionCoordinator> execution)
    : m_execution(std::move(execution)),
      m_page({.title = u"Translate"_s,
          .heading = u"Translate Text"_s,
          .sentence =
              u"Translation uses your selected AI provider only after you press Translate. Text is bounded to 48 KiB."_s,
          .size = {760, 650},
          .minimumSize = QSize(560, 500)})
{
    const QString target = u"Target language"_s;
    m_target = Controls::field(target, u"Target language, e.g. Arabic, English, French"_s);
    m_target->setText(lastLanguage());
    m_page.addRow({new Label(Label::Kind::small, target), m_target});
    m_source = m_page.add(new TextWell(u"Text to translate"_s, TextWell::Kind::draft));
    m_result = m_page.add(new TextWell(u"Translation"_s, TextWell::Kind::readOnly));
    for (TextWell* const well : {m_source, m_result})
        well->setPlaceholderText(well->accessibleName()); // nothing else tells them apart
    m_status = m_page.add(new StatusLine);
    m_translate = Controls::defaultButton(u"Translate"_s, [this] { translate(); });
    m_copy = Controls::button(u"Copy Result"_s, [this] { copy(); });
    m_page.addRow({m_translate, m_copy});
    beginAnew();
    QObject::connect(&m_page, &Page::closed, &m_page, [this] {
        m_source->selectAll(); // the next one replaces it
        if (m_isBusy)
            beginAnew();
    });
}

void AITranslationController::show(const std::optional<QString>& initialText)
{
    if (const auto text = trimmedUnlessBlank(initialText)) {
        m_source->replaceText(*text);
        beginAnew();
    }
    m_page.present(m_source);
}

void AITranslationController::translate()
{
    const QString text = m_source->text().trimmed();
    const QString language = m_target->text().trimmed();
    if (text.isEmpty() || language.isEmpty())
        return m_status->say(u"Enter source text and a target language."_s);

    m_result->setText({});
    m_source->setFocus(); // the others are about to rest, and would hand the keyboard to whatever comes next
    setBusy(true);
    m_status->sayWhileWorking(u"Translating…"_s);
    const auto ask = [text, language, execution = m_execution](std::stop_token stop) {
        AIProviderResponse response = execution->translate(text, language, {}, stop);
        keepLanguage(language);
        return response;
    };
    m_request = Background::run(
        &m_page, Background::Kind::longWait, ask, std::bind_front(&AITranslationController::receive, this));
}

void AITranslationController::receive(std::future<AIProviderResponse> response)
{
    try {
        m_result->setText(response.get().text);
        m_status->say(u"Translation ready"_s);
    } catch (const std::exception& error) {
        m_status->say(AIFailure::sentence(error,
            {{AIExecutionError::invalidPrompt, u"Translation input is empty, invalid, or too large."_s},
                {AIExecutionError::noReadyProvider, AIFailure::noReadyProvider}},
            u"Translation failed safely."_s));
    }
    setBusy(false);
}

void AITranslationController::copy()
{
    DesktopErrands::copy(*m_status, m_result->text(), u"Translation copied"_s, u"Could not copy translation."_s);
}

void AITranslationController::beginAnew()
{
    m_request.cancel();
    m_result->setText({});
    m_status->say(u"Nothing is sent until you choose Translate."_s);
    setBusy(false);
}

void AITranslationController::setBusy(bool isBusy)
{
    m_isBusy = isBusy;
    m_source->setReadOnly(isBusy);
    m_target->setEnabled(!isBusy);
    m_translate->setEnabled(!isBusy);
    m_copy->setEnabled(!m_result->text().isEmpty());
}
