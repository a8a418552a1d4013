#include "Assistants/AIProviderForm.h"

#include "Base/UUID.h"
#include "Look/Alert.h"
#include "Providers/AIProviderValidator.h"
#include "Text/Words.h"

using namespace Qt::StringLiterals;
using AIProviderForm::Entry;

namespace {

struct Words {
    QString adding, editing, sentence, namePlaceholder, endpoint, endpointPlaceholder, enable, invalid;
    QString deleteQuestion, deleteText;
};

Words wordsOf(const AIProviderConfiguration& provider)
{
    if (provider.isLocal()) {
        return {.adding = u"Add Local Model"_s,
            .editing = u"Configure Local Model"_s,
            .sentence = u"Local-model requests are restricted to localhost/loopback on this computer. No credential or "
                        "outbound-data disclosure is required, and no request is made from this setup screen."_s,
            .namePlaceholder = u"Local model name"_s,
            .endpoint = u"Loopback endpoint"_s,
            .endpointPlaceholder = u"http://127.0.0.1:11434/v1"_s,
            .enable = u"Enable this local model"_s,
            .invalid =
                u"Local-model settings are invalid. Use localhost, 127.0.0.1, or ::1 with a bounded model value. The "
                "endpoint begins with http:// or https://."_s,
            .deleteQuestion = u"Delete Local Model?"_s,
            .deleteText = u"The local-model configuration will be removed."_s};
    }
    return {.adding = u"Add AI Provider"_s,
        .editing = u"Configure AI Provider"_s,
        .sentence =
            u"Remote AI is disabled until you provide a credential and explicitly accept that prompts sent through "
            "this provider can leave this computer. No AI request is made from this setup screen."_s,
        .namePlaceholder = u"Provider name"_s,
        .endpoint = u"HTTPS endpoint"_s,
        .endpointPlaceholder = u"https://api.example.com/v1"_s,
        .enable = u"Enable this provider"_s,
        .invalid = u"Provider settings are invalid. Use an HTTPS endpoint and bounded provider/model values."_s,
        .deleteQuestion = u"Delete AI Provider?"_s,
        .deleteText = u"The provider configuration and its keyring credential will be removed."_s};
}

class Fields {
public:
    Fields(Form& form, const AIProviderStatus& provider, const Words& words) : m_before(provider.configuration)
    {
        m_name = form.addField(u"Name"_s, m_before.displayName, words.namePlaceholder);
        m_endpoint = form.addField(words.endpoint, m_before.endpoint, words.endpointPlaceholder);
        m_model = form.addField(u"Model"_s, m_before.model, u"Model identifier"_s);
        if (!m_before.isLocal()) {
            m_credential = form.addSecureField(u"Credential"_s,
                provider.hasCredential ? u"Leave blank to keep existing credential"_s : u"API key / provider token"_s);
        }
        m_enabled = form.addCheckBox(words.enable, m_before.isEnabled);
        m_default = form.addCheckBox(u"Use as default provider"_s, false);
        if (!m_before.isLocal()) {
            m_disclosure =
                form.addCheckBox(u"I understand that AI prompts sent through this provider may leave this computer."_s,
                    m_before.outboundDisclosureAcceptedAt.has_value());
        }
    }

    Entry entry() const
    {
        AIProviderConfiguration provider = m_before;
        provider.displayName = m_name->text().trimmed();
        provider.endpoint = m_endpoint->text().trimmed();
        provider.model = m_model->text().trimmed();
        provider.isEnabled = m_enabled->isChecked();
        if (m_disclosure && m_disclosure->isChecked())
            provider.outboundDisclosureAcceptedAt = m_before.outboundDisclosureAcceptedAt.value_or(currentDate());
        else
            provider.outboundDisclosureAcceptedAt.reset();
        return {
            provider, m_credential ? trimmedUnlessBlank(m_credential->text()) : std::nullopt, m_default->isChecked()};
    }

private:
    const AIProviderConfiguration m_before;
    const TextField *m_name, *m_endpoint, *m_model;
    const QCheckBox *m_enabled, *m_default;
    // A local provider has neither.
    const TextField* m_credential = nullptr;
    const QCheckBox* m_disclosure = nullptr;
};

std::optional<QString> objection(const Entry& entry, const AIProviderStatus& before)
{
    const AIProviderConfiguration& provider = entry.configuration;
    if (provider.displayName.isEmpty() || provider.endpoint.isEmpty() || provider.model.isEmpty())
        return u"Name, endpoint, and model are required."_s;
    if (!provider.isLocal() && provider.isEnabled) {
        if (!provider.outboundDisclosureAcceptedAt)
            return u"Accept the outbound-data disclosure before enabling a remote AI provider."_s;
        if (!entry.credential && !before.hasCredential)
            return u"A keyring credential is required before enabling this provider."_s;
    }
    if (!AIProviderValidator::isValid(provider)
        || (entry.credential && !AIProviderValidator::isValidCredential(*entry.credential)))
        return wordsOf(provider).invalid;
    return std::nullopt;
}

}

AIProviderStatus AIProviderForm::newProvider(const AIProviderDriverID& driver)
{
    return {{.id = {"provider."_L1 + newLowerCaseUUID()},
        .displayName = {},
        .driverID = driver,
        .endpoint = {},
        .model = {}}};
}

Form* AIProviderForm::open(QWidget* owner, const AIProviderStatus& provider, const Actions& actions)
{
    const Words words = wordsOf(provider.configuration);
    auto* const form = new Form(owner, actions.remove ? words.editing : words.adding, words.sentence);
    const auto save = [fields = Fields(*form, provider, words), provider, actions](const Form::Reply& reply) {
        const Entry entry = fields.entry();
        if (const auto text = objection(entry, provider))
            reply.refuse(refusalTitle, *text);
        else
            actions.save(entry, reply);
    };
    const auto askToRemove = [form, words, actions](const Form::Reply& reply) {
        Alert::open(form,
            {.title = words.deleteQuestion,
                .text = words.deleteText,
                .buttons = {{u"Delete"_s, std::bind_front(actions.remove, reply)}, {u"Cancel"_s}}});
    };
    std::vector<Form::Button> buttons = {{u"Save"_s, save}, {u"Cancel"_s}};
    if (actions.remove)
        buttons.push_back({u"Delete"_s, askToRemove});
    form->present(buttons, actions.cancelled);
    return form;
}
