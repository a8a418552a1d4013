#include "ExtensionManager/SDKExtensionGalleryController.h"

#include "Base/Publisher.h"
#include "Catalogs/SDKExtensionCatalog.h"
#include "ExtensionManager/ExtensionWords.h"
#include "ExtensionManager/PublisherTrustAlert.h"
#include "Look/Alert.h"
#include "Look/Controls.h"
#include "Look/Label.h"
#include "Look/Table.h"
#include "Text/NaturalOrder.h"

#include <QScopeGuard>

using namespace Qt::StringLiterals;
using Review = SDKExtensionGalleryReview;

namespace {

constexpr int statusHeight = 34; // a failure with its reason, which mustn't move the buttons
const QString notLoaded = u"The Gallery could not be loaded. Nothing was downloaded or installed."_s;

bool isCompatible(const ExtensionSDKGalleryEntryV1& entry)
{
    return Publisher::buildNumber >= entry.minimumDravlinBuild;
}

Table::Row rowOf(const ExtensionSDKGalleryEntryV1& entry)
{
    if (isCompatible(entry))
        return {entry.id, {entry.name, entry.version, entry.publisher.name, u"Ready to review"_s}};
    return {entry.id, {entry.name, entry.version, entry.publisher.name, u"Requires newer Dravlin"_s}, 3};
}

}

SDKExtensionGalleryController::SDKExtensionGalleryController(std::shared_ptr<SDKExtensionCatalog> catalog,
    const SDKExtensionGalleryClient& client, std::function<void()> onInstalled)
    : Page({.title = u"Extension Gallery"_s,
        .heading = u"Extension Gallery"_s,
        .sentence = u"Gallery checks happen only when you press Check Gallery. Downloads are verified and reviewed "
                    "before any install. Publisher trust is still a separate explicit decision."_s,
        .size = {860, 520},
        .minimumSize = QSize(720, 440)}),
      m_catalog(std::move(catalog)), m_client(client), m_onInstalled(std::move(onInstalled)),
      m_notLoaded(add(new Label(Label::Kind::quiet, notLoaded))),
      m_table(add(new Table(u"Extension Gallery listings"_s,
          {{u"Extension"_s, 230}, {u"Version"_s, 90}, {u"Publisher"_s, 190}, {u"Compatibility"_s, 160}},
          u"The Gallery is not loaded automatically. Press Check Gallery when you want to browse verified listings."_s))),
      m_checkButton(Controls::button(u"Check Gallery"_s, [this] { checkGallery(); })),
      m_downloadButton(Controls::button(u"Download & Review"_s, [this] { downloadSelected(); })),
      m_status(
          new StatusLine(u"Press Check Gallery to connect to the official Dravlin Gallery."_s, u"Gallery activity"_s))
{
    m_status->setAccessibleName(u"Gallery status"_s);
    m_status->setMinimumHeight(statusHeight);
    addRow({m_checkButton, m_downloadButton});
    add(m_status);
    add(new Label(Label::Kind::small,
        u"Gallery listings are discovery metadata, not a trust authority. A downloaded extension must still pass its "
        "publisher signature, exact content verification, and your local publisher-trust decision before it can "
        "run."_s));

    m_notLoaded->hide();
    m_table->setHint(u"Select a verified Gallery listing to review before installation."_s);
    connect(m_table, &Table::selectedRowChanged, this, &SDKExtensionGalleryController::updateButtons);
    updateButtons();
}

void SDKExtensionGalleryController::checkGallery()
{
    begin(u"Checking Gallery…"_s);
    m_notLoaded->hide();
    m_table->setEmptySentence(u"Checking the official Gallery on your request…"_s);
    const auto check = [client = m_client](std::stop_token stop) { return client.checkGallery(stop); };
    const auto show = [this](std::future<ExtensionSDKGalleryIndexV1> index) {
        try {
            showEntries(index.get());
        } catch (const std::exception& error) {
            qWarning("The gallery could not be checked: %s", qUtf8Printable(errorName(error)));
            m_table->setEmptySentence(notLoaded);
            m_notLoaded->setVisible(!m_entries.isEmpty()); // what an earlier check listed stays
            end(sentenceFor(error, u"The Gallery could not be checked safely."_s));
        }
    };
    m_work = Background::run(this, Background::Kind::longWait, check, show);
}

void SDKExtensionGalleryController::showEntries(const ExtensionSDKGalleryIndexV1& index)
{
    m_entries = index.entries;
    std::ranges::stable_sort(m_entries,
        [](const auto& left, const auto& right) { return NaturalOrder::compare(left.name, right.name) < 0; });
    QList<Table::Row> rows;
    std::ranges::transform(m_entries, std::back_inserter(rows), rowOf);
    m_table->setRows(rows);
    m_table->setEmptySentence(u"No extensions are listed right now."_s);
    end(m_entries.isEmpty() ? u"The Gallery is available, but no extensions are currently listed."_s
                            : u"Gallery checked. Select an extension to download and review."_s);
}

template <typename Work, typename Next>
void SDKExtensionGalleryController::step(Work work, Next next)
{
    using Result = std::invoke_result_t<Work, std::stop_token>;
    m_work = Background::run(this, Background::Kind::longWait, work, [this, next](std::future<Result> result) {
        try {
            next(result.get());
        } catch (const std::exception& error) {
            qWarning("The gallery's extension was not installed: %s", qUtf8Printable(errorName(error)));
            end(sentenceFor(error, u"The Gallery extension could not be installed safely."_s));
        }
    });
}

void SDKExtensionGalleryController::downloadSelected()
{
    begin(u"Downloading verified package for review…"_s);
    const auto prepare = [client = m_client, entry = m_entries.at(*m_table->selectedRow())](std::stop_token stop) {
        const SDKExtensionGalleryDownload download = client.downloadForReview(entry, stop);
        const auto removal = qScopeGuard([&download] { SDKExtensionGalleryClient::removeStagedDownload(download); });
        return SDKExtensionGalleryMaterializer::prepareReview(download);
    };
    step(prepare, [this](const Review& review) { askToInstall(review); });
}

void SDKExtensionGalleryController::askToInstall(const Review& review)
{
    const ExtensionSDKManifestV1& manifest = review.inspection.manifest;
    const SDKExtensionPublisherDescriptor& publisher = review.inspection.publisher;
    Alert::open(this,
        {.kind = Alert::Kind::information,
            .title = u"Install %1 %2?"_s.arg(shownName(manifest.name), shownName(manifest.version)),
            .text = "Publisher: "_L1 + shownName(publisher.name) + fingerprintLines(publisher)
                + "The Gallery download and signed package contents were verified. Installing still uses your local "
                  "publisher-trust decision. This extension can return launcher results only."_L1,
            .buttons = {{u"Install Verified Extension"_s, [this, review] { requireTrust(review); }}, {u"Cancel"_s}},
            .cancelled = [this] { end(u"Download verified. Installation was cancelled."_s); },
            .comesLate = true});
}

void SDKExtensionGalleryController::requireTrust(const Review& review)
{
    const auto ask = [catalog = m_catalog, publisher = review.inspection.publisher](std::stop_token) {
        catalog->refuseImpostor(publisher);
        return catalog->isPublisherTrusted(publisher);
    };
    step(ask, [this, review](bool isTrusted) { isTrusted ? install(review) : askToTrust(review); });
}

void SDKExtensionGalleryController::askToTrust(const Review& review)
{
    const auto trust = [catalog = m_catalog, review](std::stop_token) {
        catalog->trustPublisher(review.inspection.publisher);
        return review;
    };
    askToTrustPublisher(
        *this, review.inspection.publisher,
        u"Trust is bound to this exact signing key. It does not grant network, files, clipboard, automation, AI, or "
        "account access."_s,
        [this, trust] { step(trust, [this](const Review& trusted) { install(trusted); }); },
        [this] { end(u"Package verified, but its publisher was not trusted."_s); });
}

void SDKExtensionGalleryController::install(const Review& review)
{
    const auto import = [catalog = m_catalog, review](std::stop_token) {
        return catalog->importSignedPackage(review.inspection.packagePath).name;
    };
    step(import, [this](const QString& name) {
        end(u"Installed verified extension %1."_s.arg(name.simplified()));
        m_onInstalled();
    });
}

void SDKExtensionGalleryController::begin(const QString& status)
{
    m_isBusy = true;
    m_status->sayWhileWorking(status);
    updateButtons();
}

void SDKExtensionGalleryController::end(const QString& status)
{
    m_isBusy = false;
    m_status->say(status);
    updateButtons();
}

void SDKExtensionGalleryController::updateButtons()
{
    const auto row = m_table->selectedRow();
    const bool canDownload = row && isCompatible(m_entries.at(*row));
    m_checkButton->setEnabled(!m_isBusy);
    m_downloadButton->setEnabled(!m_isBusy && canDownload);
    m_checkButton->setDefault(!canDownload); // Return takes the next step
    m_downloadButton->setDefault(canDownload);
}
