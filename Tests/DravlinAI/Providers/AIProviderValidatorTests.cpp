#include "DravlinAI/AITesting.h"

using namespace Qt::StringLiterals;
using Provider = AIProviderConfiguration;

namespace {

template <typename Value>
std::string verdict(const Value& value)
{
    return outcomeOf([&] { AIProviderValidator::validate(value); });
}

}

TEST(AIProviderValidatorTests, namesTheFirstRuleThatAProviderBreaks)
{
    const Provider undisclosed = with(remoteProvider(), &Provider::outboundDisclosureAcceptedAt, std::nullopt);
    const std::pair<Provider, std::string> cases[] = {
        {localProvider(QString(120, u'-')), "fine"},
        {localProvider(QString(121, u'a')), "invalidProviderID"},
        {localProvider(u"a/b"_s), "invalidProviderID"},
        {localProvider(u"é"_s), "invalidProviderID"},
        {localProvider(u"a\n"_s), "invalidProviderID"},
        {localProvider({}), "invalidProviderID"},
        {with(localProvider(), &Provider::displayName, QString(4096, u'a') + u' '), "fine"},
        {with(localProvider(), &Provider::displayName, QString(1366, u'€')), "invalidDisplayName"},
        {with(localProvider(), &Provider::displayName, u" \n"_s), "invalidDisplayName"},
        {with(localProvider(u"a"_s, {}), &Provider::driverID, AIProviderDriverID{u"x"_s}), "unsupportedDriver(\"x\")"},
        {with(localProvider(), &Provider::model, u" "_s), "invalidModel"},
        {with(localProvider(), &Provider::capabilities, std::set<AIProviderCapability>()), "invalidCapabilities"},
        {undisclosed, "enabledWithoutDisclosure"},
        {with(undisclosed, &Provider::isEnabled, false), "fine"},
    };
    for (const auto& [provider, expected] : cases)
        EXPECT_EQ(verdict(provider), expected) << Json::encode(provider).left(300).toStdString();
}

TEST(AIProviderValidatorTests, keepsLocalEndpointsOnThisComputerAndRemoteOnesOnHTTPS)
{
    struct Case {
        QString endpoint;
        bool isLocal, isRemote;
    };
    const Case cases[] = {
        {u"http://localhost:11434/v1"_s, true, false},
        {u"http://[::1]:8080"_s, true, false},
        {u"http://127.0.0.1"_s, true, false},
        {u"HTTPS://LocalHost"_s, true, true},
        {u"https://ai.example:8443/v1?version=2"_s, false, true},
        {u"https://localhost/?"_s, false, true},
        {u"http://127.0.0.2/v1"_s, false, false},
        {u"http://0.0.0.0:11434"_s, false, false},
        {u"http://localhost.ai.example"_s, false, false},
        {u"http://localhost@ai.example"_s, false, false},
        {u"http://localhost\\@ai.example"_s, false, false},
        {u"https://me:secret@localhost"_s, false, false},
        {u"https://localhost/#top"_s, false, false},
        {u"https:///v1"_s, false, false},
        {u"ftp://localhost"_s, false, false},
        {u" https://localhost"_s, false, false},
        {u"https://localhost/"_s.leftJustified(4096, u'a'), true, true},
        {u"https://localhost/"_s.leftJustified(4097, u'a'), false, false},
    };
    for (const auto& [endpoint, isLocal, isRemote] : cases) {
        SCOPED_TRACE(endpoint.left(60).toStdString());
        EXPECT_EQ(verdict(localProvider(u"a"_s, endpoint)), isLocal ? "fine" : "invalidEndpoint");
        EXPECT_EQ(verdict(remoteProvider(u"a"_s, endpoint)), isRemote ? "fine" : "invalidEndpoint");
    }
}

TEST(AIProviderValidatorTests, namesTheFirstRuleThatADocumentBreaks)
{
    const Provider good = localProvider(), bad = with(good, &Provider::model, QString());
    const std::pair<AIProviderDocument, std::string> cases[] = {
        {{}, "fine"},
        {{.formatVersion = 2}, "unsupportedFormatVersion(2)"},
        {{.providers = QList<Provider>(17, bad)}, "capacityExceeded"},
        {{.providers = {good, bad}}, "duplicateProviderID"},
        {{.providers = {bad, good}}, "invalidModel"},
        {{.defaultProviderID = good.id}, "invalidDefaultProvider"},
    };
    for (const auto& [document, expected] : cases)
        EXPECT_EQ(verdict(document), expected);
}

TEST(AIProviderValidatorTests, boundsARequest)
{
    const auto user = [](qsizetype bytes) { return AIChatMessage{AIChatRole::user, u' ' + QString(bytes, u'a')}; };
    const std::pair<QList<AIChatMessage>, bool> cases[] = {
        {{}, false},
        {QList<AIChatMessage>(64, user(1)), true},
        {QList<AIChatMessage>(65, user(1)), false},
        {{user(1), user(0)}, false},
        {{user(98'304)}, true},
        {{user(98'305)}, false},
        {{user(65'536), user(65'536)}, true},
        {{user(65'536), user(65'537)}, false},
        {{{AIChatRole::assistant, u"Hello"_s}}, false},
        {{user(1), {AIChatRole::assistant, u"Hello"_s}}, true},
    };
    for (const auto& entry : cases) {
        EXPECT_EQ(verdict(AIProviderRequest{entry.first, AIProviderCapability::chat}),
            entry.second ? "fine" : "invalidRequest")
            << "case " << &entry - cases;
    }
}
