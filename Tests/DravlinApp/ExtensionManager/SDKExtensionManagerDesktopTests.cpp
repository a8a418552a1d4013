#include "Actions/CommandDispatch.h"
#include "Catalogs/ExtensionCatalog.h"
#include "DravlinApp/Actions/TestLauncher.h"
#include "DravlinApp/Dialogs.h"
#include "DravlinApp/DocumentationPage.h"
#include "DravlinApp/OpenPage.h"
#include "DravlinExtensions/Catalogs/SDKExtensionTesting.h"
#include "ExtensionManager/SDKExtensionManagerController.h"
#include "Support/FullDisk.h"
#include "Support/Programs.h"

#include <QFileDialog>

using namespace Qt::StringLiterals;

namespace {

class SDKExtensionManagerDesktopTests : public SDKExtensionTesting {
protected:
    void open()
    {
        performCommand(launcher, CommandID{u"extensions.manage"_s});
        EXPECT_TRUE(launcher.says(u"Extensions opened"_s));
    }

    static void choose(const OpenPage& window, const QString& button, const QString& path)
    {
        window.button(button).click();
        auto* const dialog = window.page().findChildren<QFileDialog*>().last();
        dialog->findChild<QLineEdit*>(u"fileNameEdit"_s)->setText(path);
        static_cast<QDialog*>(dialog)->accept();
    }

    // "Remove Trust, Disable, (Resume)"
    static QString actions(const OpenPage& window)
    {
        QStringList titles;
        for (const QPushButton* const button : window.page().findChildren<QPushButton*>().last(3))
            titles.append(button->isEnabled() ? button->text() : u'(' + button->text() + u')');
        return titles.join(u", "_s);
    }

    const std::shared_ptr<SDKExtensionCatalog> catalog = std::make_shared<SDKExtensionCatalog>(paths);
    TestLauncher launcher{[this] {
        LauncherServices services;
        services.sdkExtensionCatalog = catalog;
        return services;
    }()};
};

}

TEST_F(SDKExtensionManagerDesktopTests, packageOfTheDocumentationCanBeImported)
{
    const DocumentationPage page(u"SigningExtensions.md"_s);
    QString script = "set -e\ncd '%1'\n"_L1.arg(folder.path());
    const QStringList blocks = page.text().split(u"```sh\n"_s).sliced(1);
    for (const QString& block : blocks)
        script += block.section(u"```"_s, 0, 0);
    const QString fingerprint = QString::fromLatin1(outputOf(u"sh"_s, {}, script.toUtf8())).trimmed();

    open();
    const OpenPage window(u"Extensions"_s);
    EXPECT_TRUE(window.says(u"Ready to import your first extension."_s));
    const auto import = [&] { choose(window, u"Import Signed Package…"_s, folder.filePath(u"sizes.dravlinext"_s)); };
    const QString question = u"Trust publisher Schuhhaus Jäger & 東京?"_s;
    import();
    OpenDialog(question).cancel();
    EXPECT_TRUE(window.says(u"Signed package was verified but not imported."_s));
    import();
    const OpenDialog alert(question);
    EXPECT_EQ(fingerprint.size(), 79);
    EXPECT_TRUE(alert.text().contains(fingerprint)) << fingerprint.toStdString();
    alert.press(u"Trust Publisher"_s);
    EXPECT_TRUE(window.says(u"Imported verified package Größen."_s));
    EXPECT_EQ(window.column(3), QStringList(u"Verified — Schuhhaus Jäger & 東京"_s));
    EXPECT_EQ(window.column(4), QStringList(u"Enabled"_s));
    import();
    EXPECT_TRUE(window.says(u"An extension with this identifier is already installed."_s));

    const QString installedScript = paths.sdkExtensionsPath + u"/org.example.sizes/größen.js"_s;
    Files::write(installedScript, Files::read(installedScript, 10'000).replace("1.5", "2.5"));
    window.button(u"Refresh"_s).click();
    EXPECT_TRUE(window.says(u"Extensions refreshed."_s));
    EXPECT_EQ(window.column(4), QStringList(u"Blocked — package changed"_s));
    window.table().selectRow(0);
    EXPECT_EQ(actions(window), u"(Remove Trust), (Disable), (Resume)"_s);
}

TEST_F(SDKExtensionManagerDesktopTests, actsOnTheSelectedExtensionAndTellsTheEnd)
{
    const QString package = packageOf(publisher.sign(manifest(u"signed"_s), {}));
    catalog->trustPublisher(catalog->inspectSignedPackage(package).publisher);
    catalog->importSignedPackage(package);
    install(manifest(u"broken"_s)).remove(u"main.mjs"_s);
    const auto pause = [&] {
        for (int failure = 0; failure < 3; ++failure)
            catalog->recordFailure(u"local"_s, {});
    };
    pause(); // a former one of that name

    open();
    const OpenPage window(u"Extensions"_s);
    const auto press = [&](const QString& button, const QString& outcome) {
        window.button(button).click();
        return window.says(outcome);
    };
    EXPECT_TRUE(window.says(u"1 installed extension"_s));
    const auto validation = window.control<QWidget>(u"Extension validation status"_s).findChildren<QLabel*>();
    EXPECT_EQ(validation.value(0)->text(), u"Ignored invalid packages: 1"_s);
    EXPECT_EQ(validation.value(1)->text(), u"broken: invalidEntrypoint"_s);
    EXPECT_EQ(actions(window), u"(Trust Publisher), (Disable), (Resume)"_s);
    choose(window, u"Import Folder…"_s, write(folder.filePath(u"source"_s), manifest(u"local"_s)).path());
    EXPECT_TRUE(window.says(u"Imported local."_s));
    EXPECT_EQ(window.column(3), (QStringList{u"Local folder"_s, u"Verified — Old Mill"_s}));
    EXPECT_EQ(window.column(4), (QStringList{u"Enabled"_s, u"Enabled"_s}));
    pause();
    EXPECT_TRUE(press(u"Refresh"_s, u"Extensions refreshed."_s));
    EXPECT_EQ(window.column(4), (QStringList{u"Paused after repeated failures"_s, u"Enabled"_s}));

    window.table().selectRow(0);
    EXPECT_EQ(actions(window), u"(Trust Publisher), Disable, Resume"_s);
    EXPECT_TRUE(press(u"Resume"_s, u"Extension resumed."_s));
    EXPECT_TRUE(press(u"Disable"_s, u"Extension disabled."_s));
    EXPECT_EQ(actions(window), u"(Trust Publisher), Enable, (Resume)"_s);
    withFullDisk(0, [&] { EXPECT_TRUE(press(u"Enable"_s, u"The extension state could not be changed."_s)); });
    EXPECT_EQ(window.column(4).first(), u"Disabled"_s);

    window.table().selectRow(1);
    const auto removeTrust = [&](const QString& outcome) {
        window.button(u"Remove Trust"_s).click();
        OpenDialog(u"Remove trust for Old Mill?"_s).press(u"Remove Trust"_s);
        return window.says(outcome);
    };
    withFullDisk(0, [&] { EXPECT_TRUE(removeTrust(u"Publisher trust could not be changed safely."_s)); });
    EXPECT_EQ(window.column(4).last(), u"Enabled"_s);
    EXPECT_TRUE(removeTrust(u"Publisher trust removed. Signed extensions from this publisher are blocked."_s));
    EXPECT_EQ(window.column(4).last(), u"Blocked — publisher not trusted"_s);
    window.button(u"Trust Publisher"_s).click();
    OpenDialog(u"Trust publisher Old Mill?"_s).press(u"Trust Publisher"_s);
    EXPECT_TRUE(window.says(u"Publisher trusted. Verified extensions can run again."_s));

    const FixturePublisher impostor(publisher.identity().id, u"New Mill"_s);
    choose(window, u"Import Signed Package…"_s, packageOf(impostor.sign(manifest(u"other"_s), {})));
    EXPECT_TRUE(window.says(u"This publisher identifier is already trusted with a different signing key."_s));
    EXPECT_EQ(OpenDialog::titles(), QStringList()) << "nobody is asked to trust them";
}

TEST_F(SDKExtensionManagerDesktopTests, needsTheCatalog)
{
    TestLauncher alone;
    performCommand(alone, CommandID{u"extensions.manage"_s});
    EXPECT_TRUE(alone.says(u"Extensions are unavailable."_s));
}

TEST_F(SDKExtensionManagerDesktopTests, knowsOfScriptExtensions)
{
    const DocumentationPage page(u"ScriptExtensions.md"_s);
    outputOf(u"sh"_s, {}, page.text().section(u"```sh\n"_s, 1, 1).section(u"```"_s, 0, 0).toUtf8());
    SDKExtensionManagerController manager(
        catalog, std::make_shared<ExtensionCatalog>(ExtensionCatalogPaths::applicationSupport()));
    manager.show();
    const OpenPage window(u"Extensions"_s);
    EXPECT_TRUE(window.says(u"Ready to import your first extension.\n"
                            "Your script extensions run from the launcher, and live in a folder of their own."_s));
}
