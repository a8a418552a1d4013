#include "UpdateCenter/UpdateCheckController.h"

#include "Base/Publisher.h"
#include "Editors/DesktopErrands.h"
#include "Look/Controls.h"
#include "Look/Label.h"
#include "Updates/DravlinUpdateValidationPolicy.h"

#include <QBoxLayout>
#include <QLocale>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 currentBuild = Publisher::buildNumber;

}

UpdateCheckController::UpdateCheckController(const DravlinUpdateClient& client)
    : m_client(client), m_page({.title = u"Dravlin Updates"_s,
                            .heading = u"Updates"_s,
                            .sentence = u"Current: Dravlin %1 (%2)"_s.arg(Publisher::version).arg(currentBuild),
                            .size = {680, 430},
                            .minimumSize = QSize(600, 380)})
{
    m_check = Controls::defaultButton(u"Check for Updates"_s, [this] { checkForUpdates(); });
    m_download = Controls::button(u"Download Verified Update"_s, [this] { downloadUpdate(); });
    m_reveal = Controls::button(u"Reveal Download"_s, [this] { revealDownload(); });

    m_page.add(new Label(Label::Kind::quiet,
        u"Dravlin never checks for updates at launch. Press Check for Updates to make one explicit HTTPS request to "
        u"%1. "
        "Download is a separate action, SHA-256 verified, and never installed automatically."_s.arg(
            Publisher::distributionHost)));
    m_page.addRow({m_check, m_download, m_reveal});
    m_state = new StatusLine;
    m_detail = new Label(Label::Kind::small);
    auto* const well = new QFrame;
    well->setFrameShape(QFrame::StyledPanel);
    well->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
    m_page.add(well);
    auto* const texts = new QVBoxLayout(well);
    texts->setContentsMargins(12, 12, 12, 12);
    texts->setSpacing(4);
    texts->addWidget(m_state);
    texts->addWidget(m_detail);
    texts->addStretch();
    m_page.add(Controls::divider());
    m_page.add(new Label(Label::Kind::quiet,
        u"Dravlin accepts updates only from the official distribution origin, rejects downgrades or mismatched files, "
        "verifies downloaded content, and never installs an update automatically."_s));
    say(u"No update request has been made in this session."_s,
        "Feed: "_L1 + DravlinUpdateClient::privateBetaFeedURL().text());
    rest();
}

void UpdateCheckController::checkForUpdates()
{
    m_currentManifest.reset();
    m_lastDownloadPath.reset();
    beginWork(u"Checking the official private-beta feed…"_s);
    const auto check = [client = m_client](std::stop_token stop) { return client.checkForUpdate(currentBuild, stop); };
    m_request = Background::run(
        &m_page, Background::Kind::longWait, check, std::bind_front(&UpdateCheckController::receiveManifest, this));
}

void UpdateCheckController::receiveManifest(std::future<DravlinUpdateManifest> checked)
{
    try {
        m_currentManifest = checked.get();
        const DravlinUpdateTarget& target = m_currentManifest->target;
        say(u"Verified update metadata received. No artifact has been downloaded yet."_s,
            u"Available: Dravlin %1 build %2 · %3 · notarized metadata"_s.arg(target.version)
                .arg(target.build)
                .arg(QLocale().formattedDataSize(target.sizeBytes, 1, QLocale::DataSizeSIFormat)));
    } catch (const Error<DravlinUpdateValidationError>&) {
        say(u"No newer verified build is available."_s,
            u"The feed did not advertise a build newer than %1."_s.arg(currentBuild));
    } catch (const std::exception& error) {
        say(u"Update check failed safely."_s, QString::fromUtf8(error.what()));
    }
    rest();
}

void UpdateCheckController::downloadUpdate()
{
    beginWork(u"Downloading to a staging file…"_s);
    const auto download = [client = m_client, manifest = *m_currentManifest](std::stop_token stop) {
        return client.downloadVerifiedUpdate(manifest, currentBuild, stop);
    };
    m_request = Background::run(
        &m_page, Background::Kind::longWait, download, std::bind_front(&UpdateCheckController::receiveDownload, this));
}

void UpdateCheckController::receiveDownload(std::future<DravlinVerifiedUpdateDownload> saved)
{
    try {
        m_lastDownloadPath = saved.get().path;
        say(u"Downloaded and SHA-256 verified. Dravlin did NOT install or execute it."_s, *m_lastDownloadPath);
    } catch (const std::exception& error) {
        say(u"Update download failed safely; nothing was installed."_s, QString::fromUtf8(error.what()));
    }
    rest();
}

void UpdateCheckController::revealDownload() { DesktopErrands::reveal(*m_state, *m_lastDownloadPath); }

void UpdateCheckController::say(const QString& state, const QString& detail)
{
    m_state->say(state);
    m_detail->setText(detail);
}

void UpdateCheckController::beginWork(const QString& state)
{
    for (QPushButton* const button : {m_check, m_download, m_reveal})
        button->setEnabled(false);
    m_state->sayWhileWorking(state);
}

void UpdateCheckController::rest()
{
    m_check->setEnabled(true);
    m_download->setEnabled(m_currentManifest && !m_lastDownloadPath);
    m_reveal->setEnabled(m_lastDownloadPath.has_value());
    (m_reveal->isEnabled() ? m_reveal : m_download->isEnabled() ? m_download : m_check)->setFocus();
}
