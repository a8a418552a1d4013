#include "ExtensionManager/SDKExtensionManagerController.h"

#include "Applications/Launch.h"
#include "Catalogs/ExtensionCatalog.h"
#include "Catalogs/ExtensionFolders.h"
#include "Catalogs/SDKExtensionCatalog.h"
#include "ExtensionManager/ExtensionWords.h"
#include "ExtensionManager/PublisherTrustAlert.h"
#include "ExtensionManager/SDKExtensionGalleryController.h"
#include "Look/Alert.h"
#include "Look/Controls.h"
#include "Look/FileDialog.h"
#include "Look/Label.h"
#include "Look/Table.h"
#include "Text/Words.h"

#include <QLayout>

using namespace Qt::StringLiterals;

namespace {

constexpr int twoLines = 34; // what is wrong with its reason, which mustn't move the buttons
const QString packageNotImported = u"The signed extension package could not be imported safely."_s;

QString trustText(const SDKExtensionSummary& extension)
{
    if (!extension.publisher)
        return u"Local folder"_s;
    return (extension.isPublisherTrusted ? u"Verified — "_s : u"Untrusted — "_s) + extension.publisher->name;
}

QString statusText(const SDKExtensionSummary& extension)
{
    if (extension.hasIntegrityIssue)
        return u"Blocked — package changed"_s;
    if (!extension.isPublisherTrusted)
        return u"Blocked — publisher not trusted"_s;
    if (extension.isQuarantined)
        return u"Paused after repeated failures"_s;
    return extension.isEnabled ? u"Enabled"_s : u"Disabled"_s;
}

Table::Row rowOf(const SDKExtensionSummary& extension)
{
    constexpr int statusColumn = 4;
    const bool isStopped = extension.isBlocked() || extension.isQuarantined;
    return {extension.id,
        {extension.name, extension.version, QString::number(extension.commandCount), trustText(extension),
            statusText(extension)},
        isStopped ? std::optional(statusColumn) : std::nullopt};
}

QString countText(qsizetype count, bool hasScripts)
{
    if (count == 0)
        return u"Ready to import your first extension."_s
            + (hasScripts ? u"\nYour script extensions run from the launcher, and live in a folder of their own."_s
                          : u""_s);
    return counted(count, u"installed extension"_s);
}

bool isAnyInstalled(ExtensionCatalog& scripts)
{
    const ExtensionCatalogSnapshot found = scripts.snapshot();
    return !found.commands.isEmpty() || !found.quarantinedExtensionIDs.isEmpty();
}

}

SDKExtensionManagerController::SDKExtensionManagerController(
    std::shared_ptr<SDKExtensionCatalog> catalog, std::shared_ptr<ExtensionCatalog> scripts)
    : m_catalog(std::move(catalog)), m_scripts(std::move(scripts)),
      m_page({.title = u"Extensions"_s,
          .heading = u"Extensions"_s,
          .sentence = u"Manage locally installed extensions. Nothing is downloaded or updated automatically."_s,
          .size = {900, 540},
          .minimumSize = QSize(780, 460)}),
      m_trustButton(Controls::button({}, [this] { togglePublisherTrust(); })),
      m_enabledButton(Controls::button({}, [this] { toggleSelectedExtension(); })),
      m_resetButton(Controls::button(u"Resume"_s, [this] { resetSelectedExtension(); }))
{
    m_table = m_page.add(new Table(u"Installed extensions"_s,
        {{u"Name"_s, 230}, {u"Version"_s, 85}, {u"Commands"_s, 85}, {u"Source"_s, 180}, {u"Status"_s, 215}}, {}));
    m_table->setHint(u"Use the arrow keys to select an extension, then use the action buttons below the table."_s);
    m_page.addRow({Controls::button(u"Import Folder…"_s, [this] { chooseFolder(); }),
                      Controls::button(u"Import Signed Package…"_s, [this] { choosePackage(); }),
                      Controls::button(u"Gallery…"_s, [this] { openGallery(); }),
                      Controls::button(u"Refresh"_s, [this] { refresh(); }),
                      Controls::button(u"Open Folder"_s, [this] { openFolder(); })},
        {m_trustButton, m_enabledButton, m_resetButton});
    m_rejected = new Label(Label::Kind::small);
    m_firstRejected = new Label(Label::Kind::small);
    QWidget* const rejected = Controls::named(u"Extension validation status"_s, {m_rejected, m_firstRejected});
    rejected->setMinimumHeight(twoLines);
    rejected->layout()->setAlignment(Qt::AlignTop);
    m_page.add(rejected);
    m_status = m_page.add(new StatusLine);
    m_status->setAccessibleName(u"Extension status"_s);
    m_status->setMinimumHeight(twoLines);

    QObject::connect(m_table, &Table::selectedRowChanged, &m_page, [this] { updateActionButtons(); });
    updateActionButtons();
}

SDKExtensionManagerController::~SDKExtensionManagerController() = default;

void SDKExtensionManagerController::show()
{
    m_page.present(m_table);
    run([](SDKExtensionCatalog& catalog) {
        catalog.reload();
        return std::nullopt;
    });
}

void SDKExtensionManagerController::run(const Work& work, const QString& failure)
{
    struct Outcome {
        std::optional<QString> status;
        SDKExtensionCatalogSnapshot snapshot;
        bool hasScripts;
    };
    const auto act = [work, catalog = m_catalog, scripts = m_scripts](std::stop_token) {
        const std::optional<QString> status = work(*catalog);
        return Outcome{status, catalog->snapshot(), scripts && isAnyInstalled(*scripts)};
    };
    const auto report = [this, failure](std::future<Outcome> outcome) {
        try {
            const auto [status, snapshot, hasScripts] = outcome.get();
            list(snapshot, hasScripts);
            m_status->say(status.value_or(countText(m_extensions.size(), hasScripts)));
        } catch (const std::exception& error) {
            qWarning("An extension was left as it was: %s", qUtf8Printable(errorName(error)));
            m_status->say(sentenceFor(error, failure));
        }
    };
    Background::run(&m_page, Background::Kind::longWait, act, report).letFinish();
}

void SDKExtensionManagerController::list(const SDKExtensionCatalogSnapshot& snapshot, bool hasScripts)
{
    m_extensions = snapshot.extensions;
    QList<Table::Row> rows;
    std::ranges::transform(m_extensions, std::back_inserter(rows), rowOf);
    m_table->setEmptySentence(u"No %1 are installed yet. Import a local folder, a signed package, or open Gallery when "
                              "you’re ready."_s.arg(hasScripts ? "JavaScript extensions"_L1 : "extensions"_L1));
    m_table->setRows(rows);
    m_rejected->setText(snapshot.leftOut.isEmpty() ? u"All discovered extension packages are valid."_s
                                                   : u"Ignored invalid packages: %1"_s.arg(snapshot.leftOut.size()));
    m_firstRejected->setText(shortened(snapshot.leftOut));
    m_firstRejected->setHidden(snapshot.leftOut.isEmpty());
}

void SDKExtensionManagerController::updateActionButtons()
{
    const bool isSelected = m_table->selectedRow().has_value();
    const SDKExtensionSummary extension = isSelected ? selected() : SDKExtensionSummary();
    const bool canChange = isSelected && !extension.hasIntegrityIssue;
    m_trustButton->setEnabled(canChange && extension.publisher);
    m_trustButton->setText(
        extension.publisher && extension.isPublisherTrusted ? u"Remove Trust"_s : u"Trust Publisher"_s);
    m_enabledButton->setEnabled(canChange);
    m_enabledButton->setText(extension.isEnabled ? u"Disable"_s : u"Enable"_s);
    m_resetButton->setEnabled(extension.isQuarantined);
}

void SDKExtensionManagerController::chooseFolder()
{
    const auto import = [this](const QString& folder) {
        m_status->sayWhileWorking(u"Validating extension…"_s);
        const auto work = [folder](SDKExtensionCatalog& catalog) {
            return u"Imported %1."_s.arg(catalog.importExtension(folder).name.simplified());
        };
        run(work, u"The extension could not be imported safely."_s);
    };
    FileDialog::chooseFolder(&m_page, u"Import Extension"_s, u"Import"_s,
        u"Choose a local extension folder. Dravlin validates it before installing anything."_s, import);
}

void SDKExtensionManagerController::choosePackage()
{
    FileDialog::chooseFolder(&m_page, u"Import Signed Extension Package"_s, u"Verify"_s,
        u"Choose a .dravlinext package. Dravlin verifies its publisher signature and every signed file before "
        "installing anything."_s,
        [this](const QString& package) { verifyPackage(package); });
}

void SDKExtensionManagerController::verifyPackage(const QString& package)
{
    struct Signer {
        SDKExtensionPublisherDescriptor publisher;
        bool isTrusted;
    };
    m_status->sayWhileWorking(u"Verifying signed package…"_s);
    const auto inspect = [package, catalog = m_catalog](std::stop_token) {
        const SDKExtensionPublisherDescriptor publisher = catalog->inspectSignedPackage(package).publisher;
        catalog->refuseImpostor(publisher);
        return Signer{publisher, catalog->isPublisherTrusted(publisher)};
    };
    const auto proceed = [this, package](std::future<Signer> inspected) {
        try {
            const Signer signer = inspected.get();
            if (signer.isTrusted)
                return importPackage(package, {});
            askForTrust(
                signer.publisher, [this, package, signer] { importPackage(package, signer.publisher); },
                [this] { m_status->say(u"Signed package was verified but not imported."_s); });
        } catch (const std::exception& error) {
            qWarning("A signed package was refused: %s", qUtf8Printable(errorName(error)));
            m_status->say(sentenceFor(error, packageNotImported));
        }
    };
    Background::run(&m_page, Background::Kind::longWait, inspect, proceed).letFinish();
}

void SDKExtensionManagerController::importPackage(
    const QString& package, const std::optional<SDKExtensionPublisherDescriptor>& newlyTrusted)
{
    const auto import = [package, newlyTrusted](SDKExtensionCatalog& catalog) {
        if (newlyTrusted)
            catalog.trustPublisher(*newlyTrusted);
        return u"Imported verified package %1."_s.arg(catalog.importSignedPackage(package).name.simplified());
    };
    run(import, packageNotImported);
}

void SDKExtensionManagerController::refresh()
{
    run([](SDKExtensionCatalog& catalog) {
        catalog.reload();
        return u"Extensions refreshed."_s;
    });
}

void SDKExtensionManagerController::openGallery()
{
    const auto refreshAfterInstallation = [this] {
        run([](SDKExtensionCatalog&) { return u"Verified Gallery extension installed."_s; });
    };
    if (!m_gallery)
        m_gallery = std::make_unique<SDKExtensionGalleryController>(
            m_catalog, SDKExtensionGalleryClient(), refreshAfterInstallation);
    m_gallery->present();
}

void SDKExtensionManagerController::openFolder()
{
    const auto open = [](SDKExtensionCatalog& catalog) {
        catalog.paths().prepare();
        Launch::file(catalog.paths().sdkExtensionsPath);
        return u"Extensions folder opened."_s;
    };
    run(open, u"The extensions folder could not be opened."_s);
}

void SDKExtensionManagerController::togglePublisherTrust()
{
    const SDKExtensionPublisherDescriptor publisher = *selected().publisher;
    if (!selected().isPublisherTrusted) {
        const auto trust = [publisher](SDKExtensionCatalog& catalog) {
            catalog.trustPublisher(publisher);
            return u"Publisher trusted. Verified extensions can run again."_s;
        };
        return askForTrust(publisher, [this, trust] { run(trust, u"Publisher trust could not be saved safely."_s); });
    }
    const auto revoke = [publisher](SDKExtensionCatalog& catalog) {
        try {
            catalog.revokePublisherTrust(publisher.id);
            return u"Publisher trust removed. Signed extensions from this publisher are blocked."_s;
        } catch (const AnyError&) {
            return u"Publisher trust could not be changed safely."_s;
        }
    };
    Alert::open(&m_page,
        {.title = u"Remove trust for %1?"_s.arg(shownName(publisher.name)),
            .text = u"Extensions signed by this publisher will stop running until you trust this publisher again."_s,
            .buttons = {{u"Remove Trust"_s, [this, revoke] { run(revoke); }}, {u"Cancel"_s}}});
}

void SDKExtensionManagerController::askForTrust(const SDKExtensionPublisherDescriptor& publisher,
    const std::function<void()>& trust, const std::function<void()>& cancelled)
{
    askToTrustPublisher(m_page, publisher,
        u"Trust applies only to extensions signed by this exact key. Current extensions can return launcher results "
        "only; this does not grant network, files, clipboard, automation, or account access."_s,
        trust, cancelled);
}

void SDKExtensionManagerController::toggleSelectedExtension()
{
    const auto toggle = [id = selected().id, enable = !selected().isEnabled](SDKExtensionCatalog& catalog) {
        if (!catalog.setEnabled(id, enable))
            return u"The extension state could not be changed."_s;
        return enable ? u"Extension enabled."_s : u"Extension disabled."_s;
    };
    run(toggle);
}

void SDKExtensionManagerController::resetSelectedExtension()
{
    const auto reset = [id = selected().id](SDKExtensionCatalog& catalog) {
        return catalog.clearQuarantine(id) ? u"Extension resumed."_s : u"There was no paused state to reset."_s;
    };
    run(reset);
}

const SDKExtensionSummary& SDKExtensionManagerController::selected() const
{
    return m_extensions.at(*m_table->selectedRow());
}
