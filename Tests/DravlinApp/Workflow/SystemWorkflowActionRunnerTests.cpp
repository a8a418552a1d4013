#include "Workflow/SystemWorkflowActionRunner.h"

#include "DravlinApp/Viewer.h"
#include "Support/Testing.h"

using namespace Qt::StringLiterals;
using enum WorkflowActionError;

namespace {

using Arguments = QMap<QString, QString>;

std::optional<WorkflowActionError> failureOf(QLatin1StringView action, const Arguments& arguments)
{
    ValidatedWorkflowStep step;
    step.action.id = action;
    step.step.arguments = arguments;
    return errorOf<WorkflowActionError>([&] { SystemWorkflowActionRunner().run(step, {}); });
}

}

TEST(SystemWorkflowActionRunnerTests, opensDocumentsOfTheHomeFolderAndRunsNothing)
{
    const QDir home = QDir::home();
    const auto write = [&](const char* name, const QByteArray& contents, bool mayRun = false) {
        writeFile(home.filePath(QString::fromUtf8(name)), contents);
        if (mayRun)
            QFile(home.filePath(QString::fromUtf8(name))).setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    };
    const auto link = [&](const QString& target, const char* name) {
        ASSERT_TRUE(QFile::link(target, home.filePath(QString::fromUtf8(name))));
    };
    const Viewer viewer;
    write("notes/plan.txt", "plan");
    write("tool", "#!/usr/bin/env tool\n", true);
    write("tool.py", "print(1)\n");
    write("game.desktop", "[Desktop Entry]\nType=Application\nName=Game\nExec=true\n");
    QFile::copy(u"/bin/true"_s, home.filePath(u"program"_s));
    link(home.filePath(u"notes/plan.txt"_s), "plan");
    link(home.filePath(u"game.desktop"_s), "report.txt");
    link(u"/etc"_s, "elsewhere");
    link(u"/dev/null"_s, "device");

    const std::pair<QString, std::optional<WorkflowActionError>> cases[] = {
        {u"~/notes/plan.txt"_s, std::nullopt},
        {u"~/plan"_s, std::nullopt},
        {u"~/notes"_s, std::nullopt},
        {u"~/tool"_s, fileUnavailable},
        {u"~/tool.py"_s, std::nullopt},
        {u"~/program"_s, fileUnavailable},
        {u"~/game.desktop"_s, fileUnavailable},
        {u"~/report.txt"_s, fileUnavailable},
        {u"~/elsewhere/passwd"_s, invalidFilePath},
        {u"~/elsewhere"_s, invalidFilePath},
        {u"~/device"_s, invalidFilePath},
        {u"~/missing"_s, invalidFilePath},
        {u"/etc/passwd"_s, invalidFilePath},
    };
    for (const auto& [path, failure] : cases) {
        EXPECT_EQ(failureOf(WorkflowActions::openFile, {{u"path"_s, path}}), failure) << path.toStdString();
        const QString resolved = QFileInfo(home.path() + path.sliced(1)).canonicalFilePath();
        EXPECT_TRUE(failure || viewer.hasOpened(resolved)) << path.toStdString();
    }
    EXPECT_FALSE(home.exists(u"opened"_s));
}

// The file of a workflow may have been edited since its recipe was checked.
TEST(SystemWorkflowActionRunnerTests, trustsNoArgument)
{
    struct Case {
        QLatin1StringView action;
        Arguments arguments;
        WorkflowActionError failure;
    };
    const Case cases[] = {
        {WorkflowActions::wait, {{u"milliseconds"_s, u" 5"_s}}, invalidWait},
        {WorkflowActions::wait, {{u"milliseconds"_s, u"30001"_s}}, invalidWait},
        {WorkflowActions::copyText, {}, unsupportedAction},
        {WorkflowActions::openURL, {{u"url"_s, u"file:///etc/passwd"_s}}, invalidURL},
        {WorkflowActions::openURL, {{u"url"_s, u"https://ann:key@docs.example"_s}}, invalidURL},
        {WorkflowActions::launch, {{u"bundleIdentifier"_s, u"viewer"_s}}, invalidApplicationIdentifier},
        {WorkflowActions::launch, {{u"bundleIdentifier"_s, u"not.installed"_s}}, applicationLaunchFailed},
        {WorkflowActions::revealFile, {{u"path"_s, u"~/missing"_s}}, invalidFilePath},
        {WorkflowActions::applyLayout, {{u"bundleIdentifier"_s, u"a.b"_s}}, windowLayoutFailed},
        {WorkflowActions::applyLayout, {{u"bundleIdentifier"_s, u"a.b"_s}, {u"layoutID"_s, u"window.center"_s}},
            windowTargetUnavailable},
        {"shell.exec"_L1, {}, unsupportedAction},
    };
    for (const Case& each : cases)
        EXPECT_EQ(failureOf(each.action, each.arguments), each.failure) << "case " << &each - cases;
}
