#pragma once

#include "Background/Background.h"
#include "Look/Page.h"
#include "Packages/SDKExtensionGalleryMaterializer.h"

class Label;
class QPushButton;
class SDKExtensionCatalog;
class Table;

// The "Extension Gallery" window. It asks the gallery only when the user presses a button, and installs only what the
// user has reviewed, from a publisher whom the user trusts. Nothing of a download outlasts that.
class SDKExtensionGalleryController : public Page {
public:
    SDKExtensionGalleryController(std::shared_ptr<SDKExtensionCatalog> catalog, const SDKExtensionGalleryClient& client,
        std::function<void()> onInstalled);

private:
    void checkGallery();
    void showEntries(const ExtensionSDKGalleryIndexV1& index);

    // From the download to the installed extension. The user may end it at either question.
    void downloadSelected();
    void askToInstall(const SDKExtensionGalleryReview& review);
    void requireTrust(const SDKExtensionGalleryReview& review);
    void askToTrust(const SDKExtensionGalleryReview& review);
    void install(const SDKExtensionGalleryReview& review);

    // Hands what the work gave to `next`. An error ends the installation.
    template <typename Work, typename Next>
    void step(Work work, Next next);

    void begin(const QString& status);
    void end(const QString& status);
    void updateButtons();

    const std::shared_ptr<SDKExtensionCatalog> m_catalog;
    const SDKExtensionGalleryClient m_client;
    const std::function<void()> m_onInstalled;

    Label* const m_notLoaded;
    Table* const m_table;
    QPushButton* const m_checkButton;
    QPushButton* const m_downloadButton;
    StatusLine* const m_status;

    QList<ExtensionSDKGalleryEntryV1> m_entries;
    bool m_isBusy = false;
    Background::Task m_work;
};
