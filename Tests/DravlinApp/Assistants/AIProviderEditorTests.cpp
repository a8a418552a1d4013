#include "DravlinApp/Assistants/AssistantTesting.h"

using namespace Qt::StringLiterals;

namespace {

const QString disclosure = u"I understand that AI prompts sent through this provider may leave this computer."_s;

// There is no keyring here.
class AIProviderEditorTests : public AssistantTesting {
protected:
    OpenDialog beginAdding(const QString& kind, const QString& formTitle)
    {
        run(u"ai.configure-providers"_s);
        OpenDialog(u"Add AI Provider"_s).press(kind);
        return OpenDialog(formTitle);
    }

    static OpenDialog configure(const QString& item, const QString& formTitle)
    {
        const OpenDialog list(u"AI Providers"_s);
        list.fill(u"Provider"_s, item);
        list.press(u"Configure"_s);
        return OpenDialog(formTitle);
    }

    static QString refusalOf(const OpenDialog& form) { return form.refusal(u"Cannot Save AI Provider"_s); }
};

}

TEST_F(AIProviderEditorTests, addsALocalModelWithoutAnyKeyring)
{
    run(u"ai.configure-providers"_s);
    OpenDialog(u"Add AI Provider"_s).cancel();
    EXPECT_TRUE(launcher.says(u"AI provider setup cancelled"_s));

    const OpenDialog form = beginAdding(u"Local Model"_s, u"Add Local Model"_s);
    EXPECT_EQ(form.buttons(), (QStringList{u"Save"_s, u"Cancel"_s}));
    form.fill(u"Name"_s, u" Attic "_s);
    form.fill(u"Loopback endpoint"_s, u"http://attic.example/v1"_s);
    form.fill(u"Model"_s, u"small"_s);
    form.press(u"Enable this local model"_s);
    EXPECT_TRUE(refusalOf(form).startsWith("Local-model settings are invalid."_L1));
    form.fill(u"Loopback endpoint"_s, server.address().text() + u' ');
    form.press(u"Save"_s);
    ASSERT_TRUE(launcher.says(u"AI provider saved"_s));
    EXPECT_EQ(launcher.model().query(), u"settings: ai"_s);
    EXPECT_EQ(OpenDialog::titles(), QStringList());

    const AIProviderConfiguration saved = store->snapshot().providers.at(0);
    EXPECT_EQ(saved.displayName, u"Attic"_s);
    EXPECT_TRUE(QRegularExpression(u"^provider\\.[-0-9a-f]{36}$"_s).match(saved.id.rawValue).hasMatch());
    EXPECT_EQ(execution->ask(u"Hi"_s).text, u"Answer 1"_s);
}

TEST_F(AIProviderEditorTests, opensNothingOnceTheLauncherHasClosed)
{
    launcher.window().show();
    run(u"ai.configure-providers"_s);
    launcher.window().hide();
    launcher.window().show(); // called anew
    EXPECT_TRUE(launcher.says(u"AI provider settings closed"_s));
    EXPECT_EQ(OpenDialog::titles(), QStringList());
}

TEST_F(AIProviderEditorTests, keepsWhatWasTypedThroughEveryRefusal)
{
    const OpenDialog form = beginAdding(u"Remote Provider"_s, u"Add AI Provider"_s);
    form.press(u"Enable this provider"_s);
    form.fill(u"Name"_s, u"Far"_s);
    form.fill(u"HTTPS endpoint"_s, u"http://ai.example"_s);
    EXPECT_EQ(refusalOf(form), u"Name, endpoint, and model are required."_s);
    form.fill(u"Model"_s, u"large"_s);
    EXPECT_EQ(refusalOf(form), u"Accept the outbound-data disclosure before enabling a remote AI provider."_s);
    form.press(disclosure);
    form.fill(u"Credential"_s, u"  "_s);
    EXPECT_EQ(refusalOf(form), u"A keyring credential is required before enabling this provider."_s);
    form.fill(u"Credential"_s, u"secret"_s);
    EXPECT_TRUE(refusalOf(form).startsWith("Provider settings are invalid."_L1));
    form.fill(u"HTTPS endpoint"_s, u"https://ai.example"_s);
    EXPECT_TRUE(refusalOf(form).startsWith("No keyring is running on this desktop"_L1));
    EXPECT_EQ(form.value(u"Credential"_s), u"secret"_s);
    form.cancel();
    EXPECT_TRUE(launcher.says(u"AI provider settings failed"_s));
    EXPECT_EQ(store->snapshot().providers.size(), 0);
}

TEST_F(AIProviderEditorTests, listsWhatIsStoredAfterEachChange)
{
    const Date longAgo(std::chrono::hours(1));
    store->upsert(with(remoteProvider(), &AIProviderConfiguration::outboundDisclosureAcceptedAt, longAgo));
    addLocal(server);
    const auto acceptance = [&] { return store->snapshot().providers[0].outboundDisclosureAcceptedAt; };
    run(u"ai.configure-providers"_s);
    run(u"ai.configure-providers"_s);
    EXPECT_TRUE(OpenDialog(u"AI Providers"_s).text().startsWith("No keyring is running on this desktop"_L1));

    OpenDialog form = configure(u"remote — Remote • Credential needed • Default"_s, u"Configure AI Provider"_s);
    form.press(u"Enable this provider"_s);
    form.press(u"Save"_s);
    form = configure(u"remote — Remote • Disabled • Default"_s, u"Configure AI Provider"_s);
    EXPECT_EQ(acceptance(), longAgo);
    form.press(disclosure);
    form.press(u"Save"_s);
    form = configure(u"local — Local • Ready"_s, u"Configure Local Model"_s);
    EXPECT_EQ(acceptance(), std::nullopt);
    form.press(u"Use as default provider"_s);
    form.press(u"Save"_s);

    form = configure(u"local — Local • Ready • Default"_s, u"Configure Local Model"_s);
    form.press(u"Delete"_s);
    OpenDialog(u"Delete Local Model?"_s).cancel();
    ASSERT_TRUE(QTest::qWaitFor([&] { return form.window().findChild<QLineEdit*>()->isEnabled(); }, 30'000));
    form.press(u"Delete"_s);
    OpenDialog(u"Delete Local Model?"_s).press(u"Delete"_s);
    const OpenDialog list(u"AI Providers"_s);
    EXPECT_EQ(list.value(u"Provider"_s), u"remote — Remote • Disabled • Default"_s);
    list.press(u"Done"_s);
    EXPECT_TRUE(launcher.says(u"AI provider settings closed"_s));
    EXPECT_EQ(OpenDialog::titles(), QStringList());
}

TEST_F(AIProviderEditorTests, finishesASaveThatTheUserDidNotWaitFor)
{
    addLocal(server);
    run(u"ai.configure-providers"_s);
    OpenDialog form = configure(u"local — Local • Ready • Default"_s, u"Configure Local Model"_s);
    form.fill(u"Name"_s, u"Attic"_s);
    form.press(u"Save"_s);
    form.cancel();

    form = configure(u"Attic — Local • Ready • Default"_s, u"Configure Local Model"_s);
    spoilFile();
    form.press(u"Save"_s);
    form.cancel();
    const OpenDialog refusal(u"Cannot Save AI Provider"_s);
    EXPECT_EQ(refusal.text(),
        u"AI provider settings could not be saved safely. “%1” is not a regular file."_s.arg(paths.documentURL()));
    refusal.press(u"OK"_s);
    EXPECT_TRUE(launcher.says(u"AI provider settings failed"_s));
}
