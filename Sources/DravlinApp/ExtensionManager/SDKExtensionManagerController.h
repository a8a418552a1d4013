#pragma once

#include "Background/Background.h"
#include "Catalogs/SDKExtensionSnapshot.h"
#include "Look/Page.h"

class ExtensionCatalog;
class Label;
class QPushButton;
class SDKExtensionCatalog;
class SDKExtensionGalleryController;
class Table;

// The "Extensions" window, in which the user manages JavaScript extensions. Its status line tells how each action
// ended.
class SDKExtensionManagerController {
public:
    // It lists no script extensions, which may be null here, but knows of them.
    SDKExtensionManagerController(
        std::shared_ptr<SDKExtensionCatalog> catalog, std::shared_ptr<ExtensionCatalog> scripts);
    ~SDKExtensionManagerController();

    void show();

private:
    // For the background. It gives what to say then, or nothing for the number of extensions.
    using Work = std::function<std::optional<QString>(SDKExtensionCatalog&)>;

    // Lists the extensions anew after the work. Where that throws, the error has a sentence or is this failure.
    void run(const Work& work, const QString& failure = {});
    void list(const SDKExtensionCatalogSnapshot& snapshot, bool hasScripts);
    void updateActionButtons();

    void chooseFolder();
    void choosePackage();
    void verifyPackage(const QString& package);
    void importPackage(const QString& package, const std::optional<SDKExtensionPublisherDescriptor>& newlyTrusted);
    void openGallery();
    void refresh();
    void openFolder();

    void togglePublisherTrust();
    void askForTrust(const SDKExtensionPublisherDescriptor& publisher, const std::function<void()>& trust,
        const std::function<void()>& cancelled = {});
    void toggleSelectedExtension();
    void resetSelectedExtension();
    const SDKExtensionSummary& selected() const;

    const std::shared_ptr<SDKExtensionCatalog> m_catalog;
    const std::shared_ptr<ExtensionCatalog> m_scripts;
    QList<SDKExtensionSummary> m_extensions; // as they stand in the table

    Page m_page;
    Table* m_table;
    QPushButton* m_trustButton;
    QPushButton* m_enabledButton;
    QPushButton* m_resetButton;
    Label* m_rejected; // how many
    Label* m_firstRejected;
    StatusLine* m_status;
    std::unique_ptr<SDKExtensionGalleryController> m_gallery; // once the user has asked for it
};
