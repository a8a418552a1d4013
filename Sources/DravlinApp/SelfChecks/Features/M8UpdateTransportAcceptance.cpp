#include "SelfChecks/Modes.h"

#include "Actions/BuiltinCommands.h"
#include "Commands/DravlinShortcutCatalog.h"
#include "UpdateCenter/DravlinUpdateClient.h"
#include "Updates/DravlinUpdateValidationPolicy.h"

using namespace Qt::StringLiterals;

namespace {

enum class M8UpdateTransportAcceptanceError {
    feedIdentity,
    manifestValidation,
    unsafeManifestAccepted,
    discoveryMissing
};
using enum M8UpdateTransportAcceptanceError;

DravlinUpdateManifest manifest(const QString& artifact)
{
    return {
        .product = u"Dravlin"_s,
        .bundleIdentifier = u"com.quenzel.dravlin"_s,
        .teamIdentifier = Publisher::teamIdentifier.toString(),
        .channel = DravlinUpdateChannel::privateBeta,
        .target = {u"0.8.9"_s, 29, artifact, QString(64, u'a'), 4096, true},
        .rollback = DravlinRollbackTarget{28, true},
        .policy = {.requireDeveloperIDTeam = Publisher::teamIdentifier.toString()},
    };
}

bool isAccepted(const QString& artifact)
{
    try {
        DravlinUpdateValidationPolicy::validate(
            manifest(artifact), 28, DravlinUpdateClient::privateBetaFeedURL(), DravlinUpdateChannel::privateBeta);
        return true;
    } catch (const Error<DravlinUpdateValidationError>&) {
        return false;
    }
}

QString run()
{
    const AddressComponents& feed = DravlinUpdateClient::privateBetaFeedURL().components();
    require(feed.scheme == u"https"_s && feed.host == Publisher::distributionHost, feedIdentity);
    const QString release = u"https://%1/dravlin/releases/Dravlin-0.8.9-build29.zip"_s.arg(Publisher::distributionHost);
    require(isAccepted(release), manifestValidation);
    require(!isAccepted(u"https://elsewhere.example/Dravlin.zip"_s), unsafeManifestAccepted);

    const bool hasShortcut =
        std::ranges::count(DravlinShortcutCatalog::all(), u"global.updates"_s, &DravlinShortcutDescriptor::id) > 0;
    const auto isOpener = [](const CommandDescriptor& command) { return command.id.rawValue == "updates.open"_L1; };
    require(hasShortcut && std::ranges::any_of(BuiltinCommands::prototype(), isOpener), discoveryMissing);
    return u"explicit same-origin HTTPS manifest policy + no-auto-install discovery PASS; fixture manifests 1."_s;
}

}

// That only the publisher's own host can offer an update.
const SelfCheckMode m8UpdateTransportAcceptance{"M8 update transport smoke"_L1, run};
