#include "DravlinApp/Shell/RunningDravlin.h"
#include "DravlinApp/Viewer.h"
#include "Extensions/ExtensionManifest.h"
#include "Fixtures/SDKExtensionFixture.h"
#include "Json/JsonCoding.h"

namespace {

class ExtensionRunsDesktopTests : public RunningDravlin {
protected:
    ExtensionRunsDesktopTests()
    {
        writeFile(script.filePath(u"manifest.json"_s),
            Json::encode(ExtensionManifestV1{.id = id,
                .name = id,
                .version = id,
                .commands = {{.id = u"sleep"_s,
                    .title = u"Sleep on"_s,
                    .executable = u"run"_s,
                    .timeoutMilliseconds = 30'000,
                    .maxOutputBytes = 1024}}}));
        writeFile(
            script.filePath(u"run"_s), "#!/bin/sh\ntrap '' TERM HUP\nsleep 100 &\nmkdir begun\nsleep 100\nsleep 100");
        QFile::setPermissions(script.filePath(u"run"_s), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);

        ExtensionSDKManifestV1 endless = fixtureManifest(id, u"Count on"_s, u"count"_s);
        endless.commands.first().timeoutMilliseconds = 30'000;
        writeManifest(extensions + "/SDK/endless"_L1, endless);
        writeFile(extensions + "/SDK/endless/main.mjs"_L1, "for (;;);");
    }

    // One of each kind, and neither ends by itself.
    void runBoth()
    {
        press(u"alt+space"_s);
        ASSERT_TRUE(opens());
        type(u"count on"_s);
        press(u"Return"_s);
        ASSERT_TRUE(comesTrue([&] { return anyProcessHas("DRAVLIN_SDK_EXTENSION_ID=" + id.toUtf8()); }));
        press(u"ctrl+a"_s);
        type(u"sleep on"_s);
        press(u"Return"_s);
        ASSERT_TRUE(comesTrue([&] { return script.exists(u"begun"_s); }));
        script.rmdir(u"begun"_s);
    }
    bool isNothingLeft() const
    {
        return comesTrue([&] {
            return !anyProcessHas("DRAVLIN_SDK_EXTENSION_ID=" + id.toUtf8())
                && !anyProcessHas("DRAVLIN_EXTENSION_ID=" + id.toUtf8());
        });
    }

    const QString id = u"e%1"_s.arg(QCoreApplication::applicationPid());
    const QString extensions = QDir::homePath() + "/.local/share/com.quenzel.dravlin/Extensions"_L1;
    const QDir script{extensions + "/stubborn"_L1};
};

}

TEST_F(ExtensionRunsDesktopTests, endWithDravlin)
{
    start();
    runBoth();
    m_dravlin.kill();
    EXPECT_TRUE(m_dravlin.waitForFinished());
    EXPECT_TRUE(isNothingLeft());

    start();
    runBoth();
    quit(); // which waits for neither
    EXPECT_TRUE(isNothingLeft());
    start(); // each test ends by quitting
}
