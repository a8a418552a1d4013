#include "Workflow/SystemWorkflowActionRunner.h"

#include "DravlinApp/Viewer.h"
#include "Support/Testing.h"
#include "Workflows/WorkflowRecipeCodec.h"

using namespace Qt::StringLiterals;

// Such a program still comes, so the workflow goes on and doesn't say that it stopped.
TEST(SystemWorkflowActionRunnerDesktopTests, hasTimeLeftAfterAProgramThatIsSlowToStart)
{
    for (const QByteArray name : {"org.test.Slow", "org.freedesktop.FileManager1"}) {
        writeFile(qEnvironmentVariable("XDG_RUNTIME_DIR") + "/services/"_L1 + QString::fromUtf8(name) + ".service"_L1,
            "[D-BUS Service]\nName=" + name + "\nExec=/bin/sleep 20\n");
        const QStringList known{u"call"_s, u"--session"_s, u"-d"_s, u"org.freedesktop.DBus"_s, u"-o"_s, u"/"_s, u"-m"_s,
            u"org.freedesktop.DBus.ListActivatableNames"_s};
        ASSERT_TRUE(comesTrue([&] { return outputOf(u"gdbus"_s, known).contains(name); }));
    }
    writeFile(QDir::home().filePath(u".local/share/applications/org.test.Slow.desktop"_s),
        "[Desktop Entry]\nType=Application\nName=Slow\nExec=true\nDBusActivatable=true\n");
    writeFile(QDir::home().filePath(u"plan.txt"_s), "plan");

    const auto plan = WorkflowActionRegistry::firstParty().validate(
        WorkflowRecipeCodec::parse(u"id"_s, u"Name"_s, u"launch: org.test.Slow\nreveal: ~/plan.txt"_s));
    SystemWorkflowActionRunner runner;
    DenyWorkflowConfirmation nobody;
    EXPECT_EQ(WorkflowExecutor(std::chrono::minutes(1)).execute(plan, runner, nobody).steps.size(), 2);
}
