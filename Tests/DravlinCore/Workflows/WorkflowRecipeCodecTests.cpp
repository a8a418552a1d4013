#include "Workflows/WorkflowRecipeCodec.h"

#include "Support/Testing.h"

using namespace Qt::StringLiterals;

namespace {

WorkflowDefinitionV1 parse(const QString& recipe) { return WorkflowRecipeCodec::parse(u"id"_s, u"Name"_s, recipe); }

QString failureOf(auto work)
{
    try {
        work();
        return {};
    } catch (const AnyError& error) {
        return error.name();
    }
}

QString rendered(const QString& actionID, const QMap<QString, QString>& arguments)
{
    return WorkflowRecipeCodec::render({.id = {}, .name = {}, .steps = {{{}, actionID, arguments}}});
}

}

TEST(WorkflowRecipeCodecTests, readsEachVerbAndWritesItBack)
{
    const QString recipe = u"wait: 1\n"
                           "copy: a: b | c\n"
                           "open: HTTP://docs.example:80/a?b#c\n"
                           "launch: com.apple.finder\n"
                           "reveal: ~/Downloads\n"
                           "file: ~/Documents/example.txt\n"
                           "layout: com.apple.finder | window.left-half"_s;
    const WorkflowDefinitionV1 workflow = parse(recipe);
    QStringList steps;
    for (const WorkflowStepV1& step : workflow.steps)
        steps.append(step.id + u' ' + step.actionID + u' ' + QStringList(step.arguments.values()).join(u','));
    EXPECT_EQ(steps,
        (QStringList{u"step-1 workflow.wait 1"_s, u"step-2 clipboard.copy-text a: b | c"_s,
            u"step-3 app.open-url HTTP://docs.example:80/a?b#c"_s, u"step-4 app.launch com.apple.finder"_s,
            u"step-5 file.reveal ~/Downloads"_s, u"step-6 file.open ~/Documents/example.txt"_s,
            u"step-7 window.apply-builtin com.apple.finder,window.left-half"_s}));
    EXPECT_EQ(WorkflowRecipeCodec::render(workflow), recipe);

    EXPECT_EQ(WorkflowRecipeCodec::render(parse(u" \r\n  COPY :\u00a0hi \u2028wait:+0250\vWait:-0\f\n"
                                                "layout:a.b|window.center"_s)),
        u"copy: hi\nwait: 250\nwait: 0\nlayout: a.b | window.center"_s);
}

TEST(WorkflowRecipeCodecTests, namesTheLineThatIsWrong)
{
    const std::pair<QString, QString> cases[] = {
        {u"copy:"_s, u"invalidLine(1)"_s},
        {u"copy hi"_s, u"invalidLine(1)"_s},
        {u"wait: 1\n\n\nrun: a"_s, u"invalidLine(2)"_s}, // empty lines don't count
        {u"wait: 1\n \nrun: a"_s, u"invalidLine(3)"_s}, // blank ones do
        {u"wait: 30000"_s, {}},
        {u"wait: 30001"_s, u"invalidWait(1)"_s},
        {u"wait: -5"_s, u"invalidWait(1)"_s},
        {u"wait: +-0"_s, u"invalidWait(1)"_s},
        {u"wait: 1e3"_s, u"invalidWait(1)"_s},
        {u"wait:"_s, u"invalidWait(1)"_s},
        {u"open: docs.example"_s, u"invalidURL(1)"_s},
        {u"open: ftp://docs.example"_s, u"invalidURL(1)"_s},
        {u"open: https://ann@docs.example"_s, u"invalidURL(1)"_s},
        {u"open: https:///a"_s, u"invalidURL(1)"_s},
        {u"launch: firefox"_s, u"invalidApplicationIdentifier(1)"_s},
        {u"file: /etc/passwd"_s, u"invalidPath(1)"_s},
        {u"layout: a.b"_s, u"invalidWindowLayout(1)"_s},
        {u"layout: a.b |"_s, u"invalidWindowLayout(1)"_s},
        {u"layout: a | window.center"_s, u"invalidWindowLayout(1)"_s},
        {u"layout: a.b | window.center | c"_s, u"invalidWindowLayout(1)"_s},
        {u" \n"_s, u"emptyRecipe"_s},
        {QString(32'769, u'a'), u"recipeTooLarge"_s},
        {u"wait: 1\n"_s.repeated(16), {}},
        {u"wait: 1\n"_s.repeated(16) + u"run"_s, u"tooManySteps"_s},
    };
    for (const auto& [recipe, failure] : cases)
        EXPECT_EQ(failureOf([&] { parse(recipe); }), failure) << recipe.left(40).toStdString();
}

// A foreign file may hold what no recipe can say. Shown as one, it would change with the next saving.
TEST(WorkflowRecipeCodecTests, refusesToWriteWhatWouldReadDifferently)
{
    const auto failure = [](const QString& actionID, const QMap<QString, QString>& arguments) {
        return failureOf([&] { rendered(actionID, arguments); });
    };
    const QString copyRefused = u"unsupportedAction(\"clipboard.copy-text\")"_s;
    for (const QString& text : {u"a\nopen: https://docs.example"_s, u"a\u2028b"_s, u" a"_s, u""_s})
        EXPECT_EQ(failure(u"clipboard.copy-text"_s, {{u"text"_s, text}}), copyRefused) << text.toStdString();
    EXPECT_EQ(
        failure(u"workflow.wait"_s, {{u"milliseconds"_s, u"1\ncopy: a"_s}}), u"unsupportedAction(\"workflow.wait\")"_s);
    EXPECT_EQ(failure(u"file.open"_s, {{u"path"_s, u"/etc/passwd"_s}}), u"unsupportedAction(\"file.open\")"_s);
    EXPECT_EQ(failure(u"file.open"_s, {}), u"unsupportedAction(\"file.open\")"_s);
    EXPECT_EQ(failure(u"shell.exec"_s, {}), u"unsupportedAction(\"shell.exec\")"_s);
    EXPECT_EQ(
        failure(u"clipboard.copy-text"_s, {}), u"missingArgument(actionID: \"clipboard.copy-text\", key: \"text\")"_s);

    EXPECT_EQ(rendered(u"workflow.wait"_s, {{u"milliseconds"_s, u"long"_s}}), u"wait: long"_s);
}
