#include "DravlinAI/AITesting.h"
#include "Support/LockedKeyring.h"

using namespace Qt::StringLiterals;
using AIProviderCoordinatorDesktopTests = AITesting;
using Key = std::optional<QString>;

TEST_F(AIProviderCoordinatorDesktopTests, changesARecordAndItsKeyTogether)
{
    const auto remote = remoteProvider(u"a"_s), local = localProvider(u"a"_s);
    const auto disabled = with(remote, &AIProviderConfiguration::isEnabled, false);
    const Key none, old = u"old"_s, fresh = u" nëw\n"_s;
    struct Case {
        AIProviderConfiguration provider;
        Key before, given, after;
        bool isSaved;
    };
    const Case cases[] = {
        {remote, none, fresh, fresh, true},
        {remote, old, fresh, fresh, true},
        {remote, old, none, old, true},
        {remote, old, QString(8192, u'k') + u' ', QString(8192, u'k') + u' ', true},
        {remote, old, QString(8193, u'k'), old, false},
        {remote, old, u" "_s, old, false},
        {remote, none, none, none, false},
        {disabled, none, none, none, true},
        {local, old, none, none, true},
        {local, old, fresh, old, false},
    };
    const auto prepare = [&](const Case& entry) {
        vault->deleteCredential(remote.id);
        if (entry.before)
            vault->setCredential(*entry.before, remote.id);
    };
    for (const Case& entry : cases) {
        SCOPED_TRACE(&entry - cases);
        store->remove(remote.id);
        prepare(entry);
        AIProviderStatus status;
        EXPECT_EQ(outcomeOf([&] { status = providers->upsert(entry.provider, entry.given); }),
            entry.isSaved ? "fine" : "invalidCredential");
        EXPECT_EQ(vault->credential(remote.id), entry.after);
        EXPECT_EQ(providers->snapshot().statuses, QList<AIProviderStatus>(entry.isSaved ? 1 : 0, status));
    }

    spoilFile();
    for (const Case& entry : cases) {
        prepare(entry);
        EXPECT_NE(outcomeOf([&] { providers->upsert(entry.provider, entry.given); }), "fine");
        EXPECT_EQ(vault->credential(remote.id), entry.before) << "case " << &entry - cases;
    }
}

TEST_F(AIProviderCoordinatorDesktopTests, takesTheKeyAlongWithItsProvider)
{
    providers->upsert(remoteProvider(u"a"_s), u"first"_s);
    providers->upsert(remoteProvider(u"b"_s), u"second"_s);
    EXPECT_TRUE(providers->deleteProvider({u"a"_s}));
    EXPECT_FALSE(vault->containsCredential({u"a"_s}));
    EXPECT_EQ(providers->credential({u"b"_s}), u"second"_s);
}

TEST_F(AIProviderCoordinatorDesktopTests, sendsEachProviderItsOwnKey)
{
    const TestServer server(ModelServer::saying(u"Hello"_s), {u"ai.example"_s});
    providers->upsert(remoteProvider(u"a"_s), u"first"_s);
    providers->upsert(remoteProvider(u"b"_s), u"second"_s);
    execution->ask(u"Hi"_s);
    vault->deleteCredential({u"a"_s}); // the default is no longer ready
    execution->ask(u"Hi"_s);
    ASSERT_EQ(server.requests().size(), 2);
    EXPECT_EQ(server.requests()[0].headers["authorization"], "Bearer first");
    EXPECT_EQ(server.requests()[1].headers["authorization"], "Bearer second");
}

TEST_F(AIProviderCoordinatorDesktopTests, takesNoBytesForAKeyThatAreNoText)
{
    Keyring::store({u"odd"_s, u"a"_s}, u"Odd"_s, "\xff\xfe");
    const KeychainAICredentialVault odd(u"odd"_s);
    EXPECT_TRUE(odd.containsCredential({u"a"_s}));
    EXPECT_EQ(outcomeOf([&] { odd.credential({u"a"_s}); }), "invalidEncoding");
}

// The last one, since the keyring stays so.
TEST_F(AIProviderCoordinatorDesktopTests, tellsThatTheKeyringIsLocked)
{
    lockKeyring();
    try {
        providers->upsert(remoteProvider(u"a"_s), u"secret"_s);
        ADD_FAILURE() << "the key was stored";
    } catch (const AnyError& error) {
        EXPECT_EQ(error.sentence(), u"The keyring is locked."_s);
    }
}
