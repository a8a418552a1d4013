#include "Assistants/AIProviderEditorController.h"

#include "Base/Reason.h"
#include "Look/Alert.h"
#include "Look/Windows.h"
#include "System/Keyring.h"

using namespace Qt::StringLiterals;

namespace {

constexpr auto saved = "AI provider saved"_L1;
constexpr auto cancelled = "AI provider setup cancelled"_L1;
constexpr auto closed = "AI provider settings closed"_L1;
constexpr auto failed = "AI provider settings failed"_L1;
const QString withoutKeyring = u"No keyring is running on this desktop, so stored credentials aren’t found.\n\n"_s;

bool needsCredential(const AIProviderStatus& provider)
{
    return provider.configuration.requiresCredential() && !provider.hasCredential;
}

QLatin1StringView stateOf(const AIProviderStatus& provider)
{
    if (provider.isReady())
        return "Ready"_L1;
    if (!provider.configuration.isEnabled)
        return "Disabled"_L1;
    return needsCredential(provider) ? "Credential needed"_L1 : "Not ready"_L1;
}

QStringList listed(const AIProviderSnapshot& snapshot)
{
    QStringList items;
    for (const AIProviderStatus& provider : snapshot.statuses) {
        items.append(u"%1 — %2 • %3%4"_s.arg(provider.configuration.displayName,
            provider.configuration.isLocal() ? "Local"_L1 : "Remote"_L1, stateOf(provider),
            provider.id() == snapshot.document.defaultProviderID ? u" • Default"_s : QString()));
    }
    return items;
}

QString failureSentence(const std::exception& error)
{
    qWarning("The AI provider settings failed: %s", error.what());
    const auto* const ofVault = dynamic_cast<const Error<AICredentialVaultError>*>(&error);
    if (ofVault && ofVault->kind == AICredentialVaultError::unsupportedPlatform) {
        return u"No keyring is running on this desktop, and Dravlin keeps credentials nowhere else. Start one and "
               "save again. Local models work without it."_s;
    }
    return withReason(u"AI provider settings could not be saved safely."_s, error);
}

}

AIProviderEditorController::AIProviderEditorController(std::shared_ptr<AIProviderCoordinator> providers)
    : m_providers(std::move(providers))
{
}

void AIProviderEditorController::manage(QWidget& owner, std::function<void(const QString&)> done)
{
    if (m_done) {
        if (m_dialog && m_dialog->isVisible()) {
            if (m_dialog->outlastsOwner())
                makeWay(); // the launcher would cover a form
            presentWindow(*m_dialog);
        }
        return;
    }
    m_owner = &owner;
    m_done = std::move(done);
    beginRound();
}

void AIProviderEditorController::beginRound()
{
    const auto read = [providers = m_providers](std::stop_token stop) {
        AIProviderSnapshot snapshot = providers->snapshot(stop);
        const bool lacksKey = std::ranges::any_of(std::as_const(snapshot.statuses), needsCredential);
        return std::pair(std::move(snapshot), lacksKey && !Keyring::isRunning(stop));
    };
    const auto goOn = [this, hasOwnerHidden = hidingOf(m_owner)](
                          std::future<std::pair<AIProviderSnapshot, bool>> found) {
        if (hasOwnerHidden()) // the keyring may have taken its time
            return finish(closed);
        try {
            std::tie(m_stored, m_missesKeyring) = found.get();
        } catch (const std::exception& error) {
            m_dialog = Alert::open(
                m_owner, {.title = AIProviderForm::refusalTitle, .text = failureSentence(error), .cancelled = [this] {
                              finish(failed);
                          }});
            return;
        }
        if (m_stored.statuses.isEmpty())
            chooseNewDriver();
        else
            showList();
    };
    m_work = Background::run(this, Background::Kind::longWait, read, goOn);
}

void AIProviderEditorController::showList()
{
    QComboBox* const choice = Controls::choice(u"Provider"_s, listed(m_stored));
    const QString text =
        u"AI is optional. Remote credentials are stored in the keyring. Local-model providers are restricted to "
        "loopback addresses on this computer. Provider credentials are not included in Dravlin data exports or support "
        "diagnostics."_s;
    m_dialog = Alert::open(m_owner,
        {.kind = Alert::Kind::information,
            .title = u"AI Providers"_s,
            .text = m_missesKeyring ? withoutKeyring + text : text,
            .content = choice,
            .buttons = {{u"Configure"_s, [this, choice] { edit(m_stored.statuses.at(choice->currentIndex())); }},
                {u"Add"_s, [this] { chooseNewDriver(); }}, {u"Done"_s}},
            .cancelled = [this] { finish(closed); }});
}

void AIProviderEditorController::chooseNewDriver()
{
    const auto adding = [this](const AIProviderDriverID& driver) {
        return [this, driver] { edit(AIProviderForm::newProvider(driver)); };
    };
    const auto goBack = [this, hasOwnerHidden = hidingOf(m_owner)] {
        if (m_stored.statuses.isEmpty())
            finish(cancelled);
        else if (hasOwnerHidden())
            finish(closed);
        else
            beginRound();
    };
    m_dialog = Alert::open(m_owner,
        {.kind = Alert::Kind::question,
            .title = u"Add AI Provider"_s,
            .text = u"Choose Remote for a BYOK HTTPS provider, or Local Model for an OpenAI-compatible service running "
                    "only on this computer."_s,
            .buttons = {{u"Remote Provider"_s, adding(AIProviderDriverID::remoteOpenAICompatible)},
                {u"Local Model"_s, adding(AIProviderDriverID::localOpenAICompatible)}, {u"Cancel"_s}},
            .cancelled = goBack});
}

void AIProviderEditorController::edit(const AIProviderStatus& provider)
{
    const auto save = [this](const AIProviderForm::Entry& entry, const Form::Reply& reply) {
        const auto change = [entry](AIProviderCoordinator& providers, std::stop_token stop) {
            providers.upsert(entry.configuration, entry.credential, stop);
            if (entry.makeDefault)
                providers.setDefaultProvider(entry.configuration.id);
        };
        apply(change, reply);
    };
    const auto remove = [this, id = provider.id()](const Form::Reply& reply) {
        apply([id](AIProviderCoordinator& providers, std::stop_token stop) { providers.deleteProvider(id, stop); },
            reply);
    };
    AIProviderForm::Actions actions{.save = save, .remove = {}, .cancelled = [this] { leaveForm(); }};
    if (m_stored.statuses.contains(provider))
        actions.remove = remove;
    m_hasFailed = false;
    m_dialog = AIProviderForm::open(m_owner, provider, actions);
}

void AIProviderEditorController::apply(const Change& change, const Form::Reply& reply)
{
    const auto work = [change, providers = m_providers](std::stop_token stop) { change(*providers, stop); };
    const auto goOn = [this, reply](std::future<void> outcome) {
        try {
            outcome.get();
        } catch (const std::exception& error) {
            m_hasFailed = true;
            return reply.refuse(AIProviderForm::refusalTitle, failureSentence(error));
        }
        reply.accept();
        if (m_stored.statuses.isEmpty())
            finish(saved);
        else
            beginRound();
    };
    // It goes on when the user leaves the form. Half of it could leave a new key with the old endpoint.
    m_work = Background::run(this, Background::Kind::longWait, work, goOn);
}

void AIProviderEditorController::leaveForm()
{
    if (m_hasFailed)
        finish(failed);
    else if (m_stored.statuses.isEmpty())
        finish(cancelled);
    else
        beginRound();
}

void AIProviderEditorController::finish(const QString& closingText) { std::exchange(m_done, nullptr)(closingText); }
