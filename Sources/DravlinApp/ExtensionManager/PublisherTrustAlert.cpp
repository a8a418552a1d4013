#include "ExtensionManager/PublisherTrustAlert.h"

#include "ExtensionManager/ExtensionWords.h"
#include "Look/Alert.h"

using namespace Qt::StringLiterals;

QString fingerprintLines(const SDKExtensionPublisherDescriptor& publisher)
{
    return u"\nSigning-key fingerprint:\n%1\n\n"_s.arg(
        SDKExtensionPackageVerifier::fingerprintDisplay(publisher.fingerprint));
}

void askToTrustPublisher(QWidget& owner, const SDKExtensionPublisherDescriptor& publisher, const QString& meaning,
    const std::function<void()>& trust, const std::function<void()>& cancelled)
{
    Alert::open(&owner,
        {.kind = Alert::Kind::information,
            .title = u"Trust publisher %1?"_s.arg(shownName(publisher.name)),
            .text = "Publisher ID: "_L1 + publisher.id + fingerprintLines(publisher) + meaning,
            .buttons = {{u"Trust Publisher"_s, trust}, {u"Cancel"_s}},
            .cancelled = cancelled});
}
