#include "Updates/DravlinUpdateValidationPolicy.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

namespace {

const QString origin = u"https://updates.example.org"_s;

DravlinUpdateManifest manifest()
{
    return {
        .product = u"Dravlin"_s,
        .bundleIdentifier = u"com.quenzel.dravlin"_s,
        .teamIdentifier = Publisher::teamIdentifier.toString(),
        .channel = DravlinUpdateChannel::stable,
        .target = {u"1.2"_s, 40, origin + "/Dravlin.zip"_L1, QString(64, u'a'), 4096, true},
        .rollback = DravlinRollbackTarget{39, true},
        .policy = {.requireDeveloperIDTeam = Publisher::teamIdentifier.toString()},
    };
}

}

TEST(DravlinUpdateValidationPolicyTests, believesOnlyANewerBuildFromTheFeedsOwnOrigin)
{
    using enum DravlinUpdateValidationError;
    using Manifest = DravlinUpdateManifest;
    struct Case {
        const char* what;
        std::function<void(Manifest&)> change;
        std::optional<DravlinUpdateValidationError> error = std::nullopt;
    };
    const auto target = [](QString url) { return [url](Manifest& m) { m.target.url = url; }; };
    const Case cases[] = {
        {"as published", [](Manifest&) {}},
        {"no way back", [](Manifest& m) { m.rollback.reset(); }},
        {"back to the running build", [](Manifest& m) { m.rollback->build = 35; }},
        {"the largest build", [](Manifest& m) { m.target.build = 2147483647; }},
        {"the largest size", [](Manifest& m) { m.target.sizeBytes = 2147483648; }},
        {"the same origin in other words", target(u"HTTPS://Updates.Example.Org:443/a?b#c"_s)},
        {"unknown format", [](Manifest& m) { m.schemaVersion = 2; }, schema},
        {"other product", [](Manifest& m) { m.product = u"dravlin"_s; }, productIdentity},
        {"other team", [](Manifest& m) { m.teamIdentifier = u"OTHER00001"_s; }, productIdentity},
        {"other channel", [](Manifest& m) { m.channel = DravlinUpdateChannel::publicBeta; }, channel},
        {"version with a folder", [](Manifest& m) { m.target.version = u"../1"_s; }, version},
        {"long version", [](Manifest& m) { m.target.version = QString(65, u'1'); }, version},
        {"the running build", [](Manifest& m) { m.target.build = 35; }, build},
        {"a build beyond 32 bits", [](Manifest& m) { m.target.build = 2147483648; }, build},
        {"plain HTTP", target(u"http://updates.example.org/a"_s), url},
        {"other host", target(u"https://example.org/a"_s), url},
        {"other port", target(u"https://updates.example.org:8443/a"_s), url},
        {"a password", target(u"https://me:secret@updates.example.org/a"_s), url},
        {"long address", target(origin + u'/' + QString(2048, u'a')), url},
        {"no address", target(u"https://updates.example.org/ a"_s), url},
        {"upper-case digest", [](Manifest& m) { m.target.sha256[0] = u'A'; }, digest},
        {"short digest", [](Manifest& m) { m.target.sha256.chop(1); }, digest},
        {"nothing to download", [](Manifest& m) { m.target.sizeBytes = 0; }, size},
        {"too large", [](Manifest& m) { m.target.sizeBytes = 2147483649; }, size},
        {"not notarized", [](Manifest& m) { m.target.notarized = false; }, notarization},
        {"installs itself", [](Manifest& m) { m.policy.automaticInstall = true; }, policy},
        {"allows a downgrade", [](Manifest& m) { m.policy.allowDowngrade = true; }, policy},
        {"asks for another team", [](Manifest& m) { m.policy.requireDeveloperIDTeam.clear(); }, policy},
        {"needs no notarization", [](Manifest& m) { m.policy.requireNotarized = false; }, policy},
        {"back by itself", [](Manifest& m) { m.rollback->requiresExplicitUserAction = false; }, rollback},
        {"back to itself", [](Manifest& m) { m.rollback->build = 40; }, rollback},
    };
    for (const Case& tried : cases) {
        SCOPED_TRACE(tried.what);
        DravlinUpdateManifest changed = manifest();
        tried.change(changed);
        const auto thrown = errorOf<DravlinUpdateValidationError>([&] {
            DravlinUpdateValidationPolicy::validate(
                changed, 35, *Address::parse(origin + "/feed.json"_L1), DravlinUpdateChannel::stable);
        });
        EXPECT_EQ(thrown, tried.error);
    }
    const Address insecure = *Address::parse(u"http://updates.example.org"_s);
    EXPECT_FALSE(DravlinUpdateValidationPolicy::sameOrigin(insecure, insecure));
}
