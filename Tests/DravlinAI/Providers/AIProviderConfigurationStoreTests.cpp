#include "DravlinAI/AITesting.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using AIProviderConfigurationStoreTests = AITesting;

TEST_F(AIProviderConfigurationStoreTests, writesTheFileThatOtherVersionsRead)
{
    store->upsert(remoteProvider());
    const QString written = QString::fromUtf8(Files::read(paths.documentURL(), 4096))
                                .replace(QRegularExpression(uR"(\d{4}-\d\d-\d\dT\d\d:\d\d:\d\dZ)"_s), u"DATE"_s);
    EXPECT_EQ(written,
        uR"({"defaultProviderID":"remote","formatVersion":1,"providers":[{"capabilities":["text.generate","chat"],)"
        R"("createdAt":"DATE","displayName":"remote","driverID":"remote.openai-compatible",)"
        R"("endpoint":"https://ai.example/v1","id":"remote","isEnabled":true,"model":"small",)"
        R"("outboundDisclosureAcceptedAt":"DATE","updatedAt":"DATE"}],"updatedAt":"DATE"})"_s);
}

TEST_F(AIProviderConfigurationStoreTests, knowsWhatOthersHaveWrittenSince)
{
    AIProviderConfigurationStore(paths).upsert(localProvider());
    EXPECT_EQ(store->snapshot().providers.size(), 1);
    Files::write(paths.documentURL(), "half a docu");
    EXPECT_EQ(store->snapshot().providers.size(), 1);
}

TEST_F(AIProviderConfigurationStoreTests, leavesAFileThatItCannotUse)
{
    const std::pair<QByteArray, std::string> cases[] = {
        {"providers", "corruptDocument"},
        {R"({"formatVersion":2,"providers":[],"updatedAt":"2025-03-01T09:30:00Z"})", "unsupportedFormatVersion(2)"},
        {QByteArray(262'145, ' '), "documentTooLarge"},
    };
    for (const auto& [bytes, expected] : cases) {
        Files::write(paths.documentURL(), bytes);
        EXPECT_EQ(outcomeOf([&] { AIProviderConfigurationStore{paths}; }), expected);
        EXPECT_EQ(Files::read(paths.documentURL(), 300'000), bytes);
    }
}

TEST_F(AIProviderConfigurationStoreTests, replacesInPlaceAlsoWhenFull)
{
    for (int number = 0; number < 16; ++number)
        store->upsert(localProvider(QString::number(number)));
    const AIProviderDocument full = store->snapshot();
    EXPECT_EQ(outcomeOf([&] { store->upsert(localProvider()); }), "capacityExceeded");
    EXPECT_EQ(store->snapshot(), full);

    const auto stored = store->upsert(with(remoteProvider(u"3"_s), &AIProviderConfiguration::createdAt, Date(1h)));
    EXPECT_EQ(store->snapshot().providers[3], stored);
    EXPECT_FALSE(stored.isLocal());
    EXPECT_EQ(stored.createdAt, full.providers[3].createdAt);
}

TEST_F(AIProviderConfigurationStoreTests, handsTheDefaultOn)
{
    const auto defaultID = [&] { return store->snapshot().defaultProviderID.value_or(AIProviderID()).rawValue; };
    for (const QString& id : {u"a"_s, u"b"_s, u"c"_s})
        store->upsert(localProvider(id));
    EXPECT_EQ(defaultID(), u"a"_s);
    EXPECT_EQ(outcomeOf([&] { store->setDefaultProvider(AIProviderID{u"d"_s}); }), "invalidDefaultProvider");
    store->setDefaultProvider(std::nullopt);
    store->upsert(localProvider(u"c"_s));
    EXPECT_TRUE(store->remove({u"a"_s}));
    EXPECT_FALSE(store->remove({u"a"_s}));
    EXPECT_EQ(defaultID(), u"c"_s);
    store->remove({u"c"_s});
    EXPECT_EQ(defaultID(), u"b"_s);
    store->remove({u"b"_s});
    EXPECT_EQ(defaultID(), QString());
}
