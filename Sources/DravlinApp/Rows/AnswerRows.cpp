#include "Rows/RowKinds.h"

#include "Actions/Delivery.h"

using namespace Qt::StringLiterals;

// What the calculator and the developer utilities answer: a text to insert or to copy.

namespace {

LauncherMenu menuOfAnswer()
{
    return {{LauncherMenuEntry::primary(u"Insert Result"_s), {u"Copy Result"_s, LauncherAction::copy}}};
}

void performOnAnswer(LauncherAction action, const QString& answer, const QString& label, LauncherContext& launcher)
{
    const ClipboardCopyBackText text{answer, {}};
    if (action == LauncherAction::primary)
        pasteGeneratedText(launcher, text, label);
    else if (action == LauncherAction::copy)
        copyGeneratedText(launcher, text, label);
}

}

LauncherRow RowKinds::row(const CalculationResult& result, LauncherMarks, Date)
{
    return {
        .symbol = u"equal.circle"_s,
        .title = result.value,
        .subtitle = subtitleOf({result.title, result.detail.value_or(QString())}),
        .kind = u"Calc"_s,
        .actionSymbol = u"arrow.turn.down.left"_s,
        .hint = u"Inserts this calculation result into the previous app"_s,
    };
}

LauncherMenu RowKinds::menu(const CalculationResult&, LauncherMarks) { return menuOfAnswer(); }

void RowKinds::perform(LauncherAction action, const CalculationResult& result, LauncherContext& launcher)
{
    performOnAnswer(action, result.value, u"Calculation"_s, launcher);
}

LauncherRow RowKinds::row(const DeveloperUtilityResult& result, LauncherMarks, Date)
{
    return {
        .symbol = u"hammer"_s,
        .title = onOneLine(result.output),
        .subtitle = subtitleOf({result.title, result.detail}),
        .kind = u"Utility"_s,
        .actionSymbol = u"arrow.turn.down.left"_s,
        .hint = u"Inserts this utility result into the previous app"_s,
    };
}

LauncherMenu RowKinds::menu(const DeveloperUtilityResult&, LauncherMarks) { return menuOfAnswer(); }

void RowKinds::perform(LauncherAction action, const DeveloperUtilityResult& result, LauncherContext& launcher)
{
    performOnAnswer(action, result.output, result.title, launcher);
}
