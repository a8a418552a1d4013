#pragma once

#include "Background/Background.h"
#include "Look/Page.h"
#include "UpdateCenter/DravlinUpdateClient.h"

class Label;
class QPushButton;

// The update center. Each of its buttons does one thing, and nothing is asked, saved or shown without one.
class UpdateCheckController {
public:
    explicit UpdateCheckController(const DravlinUpdateClient& client = DravlinUpdateClient());

    // What the last request came to is still there.
    void show() { m_page.present(); }

private:
    void checkForUpdates();
    void receiveManifest(std::future<DravlinUpdateManifest> checked);
    void downloadUpdate();
    void receiveDownload(std::future<DravlinVerifiedUpdateDownload> saved);
    void revealDownload();
    void say(const QString& state, const QString& detail);
    void beginWork(const QString& state);
    void rest(); // with those buttons on that make sense now

    const DravlinUpdateClient m_client;
    Background::Task m_request; // one at a time
    std::optional<DravlinUpdateManifest> m_currentManifest;
    std::optional<QString> m_lastDownloadPath;

    Page m_page;
    QPushButton* m_check;
    QPushButton* m_download;
    QPushButton* m_reveal;
    StatusLine* m_state;
    Label* m_detail;
};
