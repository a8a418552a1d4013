#include "Workflows/WorkflowActionRegistry.h"
#include "Workflows/WorkflowArgumentPolicy.h"
#include "Workflows/WorkflowDefinitionValidator.h"
#include "Workflows/WorkflowLauncherCommands.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

namespace {

QString letters(qsizetype count) { return QString(count, u'a'); }

WorkflowStepV1 waiting(const QString& id) { return {id, u"workflow.wait"_s, {{u"milliseconds"_s, u"1"_s}}}; }

WorkflowDefinitionV1 sound() { return {.id = u"morning"_s, .name = u"Morning"_s, .steps = {waiting(u"a"_s)}}; }

QString errorIn(const WorkflowDefinitionV1& workflow)
{
    try {
        WorkflowActionRegistry::firstParty().validate(workflow);
        return {};
    } catch (const Error<WorkflowValidationError>& error) {
        return error.name();
    }
}

}

TEST(WorkflowDefinitionTests, namesTheFirstRuleThatIsBroken)
{
    struct Case {
        const char* error;
        void (*change)(WorkflowDefinitionV1&);
    };
    const Case cases[] = {
        {"", [](auto&) {}},
        {"unsupportedSchema(2)",
            [](auto& workflow) { workflow = {.schemaVersion = 2, .id = {}, .name = {}, .steps = {}}; }},
        {"", [](auto& workflow) { workflow.id = u"0._-"_s + letters(92); }},
        {"invalidWorkflowID", [](auto& workflow) { workflow.id = letters(97); }},
        {"invalidWorkflowID", [](auto& workflow) { workflow.id = u"_a"_s; }},
        {"invalidWorkflowID", [](auto& workflow) { workflow.id = u"café"_s; }},
        {"invalidWorkflowID", [](auto& workflow) { workflow.id = u"a\n"_s; }},
        {"invalidName", [](auto& workflow) { workflow.name = u" \u2028"_s; }},
        {"", [](auto& workflow) { workflow.name = u"  "_s + letters(254); }},
        {"invalidName", [](auto& workflow) { workflow.name = u"  "_s + letters(255); }},
        {"tooManySteps", [](auto& workflow) { workflow.steps.clear(); }},
        {"tooManySteps", [](auto& workflow) { workflow.steps = QList<WorkflowStepV1>(17, waiting({})); }},
        {"duplicateStepID", [](auto& workflow) { workflow.steps.append(waiting(u"a"_s)); }},
        {"invalidStepID", [](auto& workflow) { workflow.steps.append(waiting(u"a b"_s)); }},
        {"invalidActionID", [](auto& workflow) { workflow.steps[0].actionID = u"wait!"_s; }},
        {"invalidArgumentKey", [](auto& workflow) { workflow.steps[0].arguments.insert(letters(65), {}); }},
        {"argumentValueTooLarge", [](auto& workflow) { workflow.steps[0].arguments[u"text"_s] = letters(4097); }},
        {"unknownAction(\"shell.exec\")", [](auto& workflow) { workflow.steps[0].actionID = u"shell.exec"_s; }},
        {"missingArgument(actionID: \"workflow.wait\", key: \"milliseconds\")",
            [](auto& workflow) { workflow.steps[0].arguments.clear(); }},
        {"unexpectedArgument(actionID: \"workflow.wait\", key: \"text\")",
            [](auto& workflow) { workflow.steps[0].arguments.insert(u"text"_s, {}); }},
        {"invalidArgumentValue(actionID: \"file.open\", key: \"path\")",
            [](auto& workflow) {
                workflow.steps[0] = {u"a"_s, u"file.open"_s, {{u"path"_s, u"/etc/passwd"_s}}};
            }},
        {"invalidArgumentValue(actionID: \"window.apply-builtin\", key: \"layoutID\")",
            [](auto& workflow) {
                workflow.steps[0] = {u"a"_s, u"window.apply-builtin"_s,
                    {{u"bundleIdentifier"_s, u"a.b"_s}, {u"layoutID"_s, u"window.next-display"_s}}};
            }},
    };
    for (const Case& rule : cases) {
        WorkflowDefinitionV1 workflow = sound();
        rule.change(workflow);
        EXPECT_EQ(errorIn(workflow), QString::fromUtf8(rule.error)) << "case " << &rule - cases;
    }
}

TEST(WorkflowDefinitionTests, describesItsActions)
{
    const WorkflowActionRegistry& registry = WorkflowActionRegistry::firstParty();
    EXPECT_EQ(Json::encode(registry.descriptor(u"window.apply-builtin"_s).value()),
        R"({"capability":"accessibility","confirmation":"explicit","id":"window.apply-builtin",)"
        R"("optionalArguments":[],"requiredArguments":["bundleIdentifier","layoutID"],"timeoutMilliseconds":5000,)"
        R"("title":"Apply Window Layout"})");
    EXPECT_EQ(registry.descriptor(u"shell.exec"_s), std::nullopt);
}

// The sum is looked at after each step, so a fault in a later one doesn't hide it.
TEST(WorkflowDefinitionTests, countsAllTextsTogether)
{
    WorkflowDefinitionV1 workflow{.id = u"i"_s, .name = u"n"_s, .steps = {}};
    for (const QString& id : {u"a"_s, u"b"_s, u"c"_s, u"d"_s, u"e"_s, u"f"_s, u"g"_s, u"h"_s})
        workflow.steps.append({id, u"x"_s, {{u"k"_s, letters(4093)}}});
    workflow.steps[0].arguments[u"k"_s].chop(2);
    EXPECT_EQ(errorIn(workflow), u"unknownAction(\"x\")"_s);
    workflow.steps[0].arguments[u"k"_s] += u'a';
    workflow.steps.append(waiting({}));
    EXPECT_EQ(errorIn(workflow), u"payloadTooLarge"_s);
}

TEST(WorkflowDefinitionTests, knowWhichTextsNameAnApplicationOrAFile)
{
    using namespace WorkflowArgumentPolicy;
    for (const QString& id :
        {u"com.apple.finder"_s, u"firefox-esr.desktop"_s, u"firefox_firefox.desktop"_s, u"Visual Notes+.desktop"_s})
        EXPECT_TRUE(isValidBundleIdentifier(id)) << id.toStdString();
    for (const QString& id : {u""_s, u"firefox"_s, u"a..b"_s, u".a.b"_s, u"a.b."_s, u"a.-b"_s, u"a.b-"_s, u" a.b"_s,
             u"a.b "_s, u"a.é"_s, u"a."_s + letters(254)})
        EXPECT_FALSE(isValidBundleIdentifier(id)) << id.toStdString();

    for (const QString& path : {u"~/Downloads/report.pdf"_s, u"~/.config"_s, u"~/a b"_s})
        EXPECT_TRUE(isValidHomeRelativePath(path)) << path.toStdString();
    for (const QString& path : {u"~/"_s, u"~"_s, u"~/a/"_s, u"~//a"_s, u"~/a/../b"_s, u"~/./a"_s, u"/home/a"_s,
             u"~ann/a"_s, u"~/a\nb"_s, u"~/a "_s, u"~/a\0b"_s, u"~/"_s + letters(4095)})
        EXPECT_FALSE(isValidHomeRelativePath(path)) << path.toStdString();
}

TEST(WorkflowDefinitionTests, areCommandsOfTheLauncher)
{
    using namespace WorkflowLauncherCommands;
    const CommandDescriptor command = descriptor(sound());
    EXPECT_EQ(command.id.rawValue, u"workflow.run.morning"_s);
    EXPECT_EQ(command.subtitle, u"Workflow • 1 step"_s);
    EXPECT_EQ(workflowID(command.id), u"morning"_s);
    for (const QString& other : {u"workflow.run."_s, u"workflow.manage"_s, u"Workflow.run.morning"_s})
        EXPECT_EQ(workflowID({other}), std::nullopt) << other.toStdString();
}
