#pragma once

#include "Documents/ProductivityImport.h"
#include "Look/FileDialog.h"
#include "Workspace/DravlinUserDataArchivePayload.h"

// What the user is asked around an export or an import. Where they cancel, no answer comes.

namespace ProductivityArchiveUI {

void chooseExportURL(QWidget* owner, const FileDialog::Chosen& chosen);
void chooseImportURL(QWidget* owner, const FileDialog::Chosen& chosen);
void chooseStrategy(QWidget* owner, const ProductivityImportReport& report,
    const std::function<void(ProductivityImportStrategy)>& chosen);

}

namespace UserDataArchiveUI {

void chooseExportURL(QWidget* owner, const FileDialog::Chosen& chosen);
void chooseImportURL(QWidget* owner, const FileDialog::Chosen& chosen);
void confirmReplacement(
    QWidget* owner, const DravlinUserDataImportPreview& preview, const std::function<void()>& confirmed);

}
