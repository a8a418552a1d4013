#pragma once

#include "Catalogs/SDKExtensionPackageVerifier.h"

#include <functional>

class QWidget;

// By what people can tell a publisher's key from another's. Goes between the paragraphs of an alert.
QString fingerprintLines(const SDKExtensionPublisherDescriptor& publisher);

// Asks whether to trust a publisher, and says what that means.
void askToTrustPublisher(QWidget& owner, const SDKExtensionPublisherDescriptor& publisher, const QString& meaning,
    const std::function<void()>& trust, const std::function<void()>& cancelled);
