#include "Recording/SystemClipboardCapturePolicySource.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

TEST(SystemClipboardCapturePolicySourceTests, decidesByFormatsAndApplication)
{
    const auto pasteboard = Pasteboard::named(u"policy"_s);
    const auto exclusions = std::make_shared<UserDefaultsClipboardExclusionStore>(u"policy-source-tests"_s);
    exclusions->setExcluded(u"com.example.Bank"_s, true);
    struct {
        QString application;
        QString type;
        ClipboardCapturePolicyDecision decision;
    } const cases[] = {
        {u"com.example.Editor"_s, u"public.utf8-plain-text"_s,
            ClipboardCaptureAllowed{ClipboardSourceApplication(u"com.example.Editor"_s, {})}},
        {u"com.example.bank.desktop"_s, u"public.utf8-plain-text"_s,
            ClipboardCaptureIgnored{ClipboardCaptureIgnoreReason::excludedApplication}},
        {u"com.example.bank"_s, ClipboardSensitiveSourcePolicy::concealedType,
            ClipboardCaptureIgnored{ClipboardCaptureIgnoreReason::concealedContent}},
    };
    for (const auto& [application, type, decision] : cases) {
        SystemClipboardCapturePolicySource source(pasteboard, exclusions, ClipboardSourceApplication(application, {}));
        pasteboard->write({{type, "secret"}});
        const qint64 now = pasteboard->changeCount();
        EXPECT_EQ(source.decision(now), decision) << application.toStdString();
        EXPECT_EQ(source.decision(now - 1), ClipboardCapturePolicyDecision(PasteboardMovedOn{now}));
    }
}

// Any application may stand in it.
TEST(SystemClipboardCapturePolicySourceTests, allowsNothingWhileNoListOfExclusionsCanBeRead)
{
    const QString suite = u"unreadable-exclusions"_s;
    PreferenceSuite(suite).change([](Json::Object& values) { values[u"excludedBundleIdentifiers"_s] = {u"bank"_s}; });
    const auto exclusions = std::make_shared<UserDefaultsClipboardExclusionStore>(suite);
    const auto pasteboard = Pasteboard::named(u"policy"_s);
    SystemClipboardCapturePolicySource source(pasteboard, exclusions, ClipboardSourceApplication(u"editor"_s, {}));
    EXPECT_THROW(source.decision(pasteboard->changeCount()), AnyError);
    EXPECT_THROW(exclusions->setExcluded(u"other"_s, true), AnyError);

    PreferenceSuite(suite).remove();
    EXPECT_TRUE(std::holds_alternative<ClipboardCaptureAllowed>(source.decision(pasteboard->changeCount())));
}

TEST(UserDefaultsClipboardExclusionStoreTests, knowsAnApplicationHoweverItIsWritten)
{
    const QString suite = u"exclusion-store-tests"_s;
    UserDefaultsClipboardExclusionStore store(suite);
    store.setExcluded(u"  Org.Example.B.desktop\n"_s, true);
    store.setExcluded(u"org.example.a"_s, true);
    store.setExcluded(u"  "_s, true);
    EXPECT_EQ(UserDefaultsClipboardExclusionStore(suite).excludedBundleIdentifiers(),
        (QSet{u"org.example.a"_s, u"org.example.b"_s}));
    store.setExcluded(u"ORG.example.b"_s, false);
    EXPECT_EQ(store.excludedBundleIdentifiers(), QSet{u"org.example.a"_s});
}
