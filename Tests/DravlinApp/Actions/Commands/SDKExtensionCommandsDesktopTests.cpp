#include "Actions/CommandDispatch.h"
#include "DravlinApp/Actions/TestLauncher.h"
#include "DravlinApp/ClipboardText.h"
#include "DravlinApp/DocumentationPage.h"
#include "DravlinExtensions/Hosts/SDKHostTesting.h"
#include "Rows/LauncherRows.h"
#include "Support/Programs.h"

using namespace Qt::StringLiterals;

namespace {

class SDKExtensionCommandsDesktopTests : public SDKHostTesting {
protected:
    LauncherServices services() const
    {
        LauncherServices services;
        services.sdkExtensionCatalog = catalog;
        services.sdkExtensionHostClient = std::make_shared<SDKExtensionHostClient>(catalog, helperPath);
        return services;
    }

    // Return on the first row for what is typed.
    void run(const QString& typed)
    {
        model.type(typed);
        EXPECT_TRUE(comesTrue([&] { return !model.isLoading(); }));
        performOnFirst();
    }
    void performOnFirst()
    {
        ASSERT_FALSE(model.results().isEmpty());
        performAction(LauncherAction::primary, UnifiedLauncherResult(model.results().first()), launcher);
    }
    QStringList titles() const
    {
        QStringList titles;
        for (const UnifiedLauncherResult& result : model.results())
            titles.append(launcherRow(result, {}, currentDate()).title);
        return titles;
    }

    TestLauncher launcher{services()};
    UnifiedLauncherModel& model = launcher.model();
};

}

TEST_F(SDKExtensionCommandsDesktopTests, listsTheAnswerAndCopiesFromIt)
{
    installHandler("return rows({ title: request.query, copyText: 'copied' }, { title: 'titled' })");
    performCommand(launcher, CommandID{u"extensions.reload"_s});
    EXPECT_TRUE(launcher.says(u"Loaded 1 extension command · SDK 1"_s));
    ASSERT_EQ(model.results().size(), 1);
    EXPECT_EQ(model.results().first().score, 275);

    run(u"ext: do this"_s);
    EXPECT_TRUE(launcher.says(u"SDK extension emitted 2 results"_s));
    EXPECT_EQ(titles(), (QStringList{u"this"_s, u"titled"_s}));
    performOnFirst();
    EXPECT_TRUE(launcher.says(u"SDK result copied"_s));
    EXPECT_EQ(clipboardText(), "copied");
    performAction(LauncherAction::primary, UnifiedLauncherResult(model.results().last()), launcher);
    EXPECT_TRUE(comesTrue([] { return clipboardText() == "titled"; }));
}

TEST_F(SDKExtensionCommandsDesktopTests, saysHowARunEnded)
{
    installHandler("const answer = rows(); return eval(request.query)");
    const std::pair<QString, QString> cases[] = {
        {u"answer"_s, u"SDK extension completed with no results"_s},
        {u"rows({title: 'a'})"_s, u"SDK extension emitted 1 result"_s},
        {u"rows(...Array(33).fill({title: 'a'}))"_s, u"SDK JavaScript handler response violated protocol policy."_s},
        {u"({...answer, status: 'error', message: 'Too many words'})"_s, u"Too many words"_s},
        {u"null"_s, u"SDK JavaScript handler returned an invalid response."_s},
        {u"null"_s, u"SDK JavaScript handler returned an invalid response."_s},
        {u"null"_s,
            u"SDK extension failed repeatedly and was quarantined. “Clear Extension Quarantine” brings it back."_s},
    };
    for (const auto& [script, status] : cases) {
        run("ext: do "_L1 + script);
        EXPECT_TRUE(launcher.says(status)) << script.toStdString();
    }
    EXPECT_EQ(model.results().size(), 1) << "one more Return means this row, not the one below";
    performOnFirst();
    EXPECT_TRUE(launcher.says(
        u"SDK extension is temporarily quarantined after repeated failures. “Clear Extension Quarantine” brings it back."_s));
    performCommand(launcher, CommandID{u"extensions.clear-quarantine"_s});
    EXPECT_TRUE(launcher.says(u"Extension quarantine cleared"_s));
    EXPECT_EQ(model.results().size(), 1);

    run(u"ext: do ({...answer, status: 'error', message: 'Too late'})"_s);
    launcher.hide();
    ASSERT_TRUE(launcher.says(u"Too late"_s));
    launcher.show();
    EXPECT_TRUE(launcher.says(u"Too late"_s));
    run(u"ext: do rows({title: '42 m'}, {title: '138 ft'})"_s);
    launcher.hide();
    ASSERT_TRUE(launcher.says(u"42 m"_s));
    launcher.show();
    run(u"ext: do null"_s);
    launcher.hide();
    EXPECT_TRUE(launcher.says(u"e: SDK JavaScript handler returned an invalid response."_s));
}

TEST_F(SDKExtensionCommandsDesktopTests, runNothingThatWasChangedSinceItWasSigned)
{
    const QString package = packageOf(publisher.sign(manifest(u"signed"_s), fixtureHandler("signed")));
    catalog->trustPublisher(catalog->inspectSignedPackage(package).publisher);
    const QString root = catalog->importSignedPackage(package).rootPath;
    model.type(u"ext: signed"_s);
    EXPECT_TRUE(comesTrue([&] { return !model.isLoading(); }));
    Files::write(root + "/main.mjs"_L1, fixtureHandler("changed"));
    performOnFirst();
    EXPECT_TRUE(launcher.says(u"The installed extension no longer matches its signed package."_s));
    EXPECT_EQ(model.results().size(), 1) << "one more Return means this row, not the one below";
}

TEST_F(SDKExtensionCommandsDesktopTests, nextRunCallsOffTheOneBefore)
{
    installHandler("while (request.query === 'for ever'); return rows({ title: 'at once' })");
    run(u"ext: do for ever"_s);
    run(u"ext: do it"_s);
    EXPECT_TRUE(launcher.says(u"SDK extension emitted 1 result"_s));
}

TEST_F(SDKExtensionCommandsDesktopTests, exampleOfTheDocumentationWorks)
{
    const DocumentationPage page(u"JavaScriptExtensions.md"_s);
    Files::createFolder(paths.sdkExtensionsPath);
    QFile::link(QFileInfo(paths.healthPath).path(), folder.filePath(u"com.quenzel.dravlin"_s));
    outputOf(u"env"_s, {"XDG_DATA_HOME="_L1 + folder.path(), u"sh"_s}, page.between(u"```sh\n"_s, u"```"_s).toUtf8());
    run(page.between(u"type `"_s, u"`"_s));
    EXPECT_TRUE(launcher.says(u"SDK extension emitted 2 results"_s));
    EXPECT_EQ(titles(), page.between(u"two rows,\n`"_s, u"`."_s).split(u"` and `"_s));
}
