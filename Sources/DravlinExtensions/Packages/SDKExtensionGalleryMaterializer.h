#pragma once

#include "Catalogs/SDKExtensionPackageVerifier.h"
#include "Packages/SDKExtensionGalleryClient.h"

#include <memory>

class QTemporaryDir;

enum class SDKExtensionGalleryMaterializeError {
    invalidEnvelope,
    galleryIdentityMismatch,
    stagingFailed,
    packageVerificationFailed
};
QString describe(const Error<SDKExtensionGalleryMaterializeError>& error);

// A signed package that the user may look at before anything is trusted or installed.
struct SDKExtensionGalleryReview {
    SDKExtensionPackageInspection inspection;
    std::shared_ptr<const QTemporaryDir> folder; // holds the package, and goes with the last copy of this
};

namespace SDKExtensionGalleryMaterializer {

// Unpacks a download beside it. Blocks, and throws SDKExtensionGalleryMaterializeError, or what verifyArtifactFile
// does.
SDKExtensionGalleryReview prepareReview(const SDKExtensionGalleryDownload& download);

}
