#include "Rows/RowKinds.h"

#include "Actions/Delivery.h"

using namespace Qt::StringLiterals;

LauncherRow RowKinds::row(const SDKEmittedLauncherItem& item, LauncherMarks, Date)
{
    return {
        .symbol = u"shippingbox.and.arrow.backward"_s,
        .title = onOneLine(item.value.title),
        .subtitle = onOneLine(item.value.subtitle.value_or(u"SDK result · Enter copies"_s)),
        .kind = u"SDK Result"_s,
        .actionSymbol = u"doc.on.doc"_s,
        .hint = u"Copies this bounded SDK result"_s,
    };
}

LauncherMenu RowKinds::menu(const SDKEmittedLauncherItem&, LauncherMarks)
{
    return {{LauncherMenuEntry::primary(u"Copy Result"_s)}};
}

void RowKinds::perform(LauncherAction action, const SDKEmittedLauncherItem& item, LauncherContext& launcher)
{
    if (action != LauncherAction::primary)
        return;
    const QString text = item.value.copyText.value_or(item.value.title);
    if (text.isEmpty())
        return launcher.errand().tell(u"This result has nothing to copy."_s);
    copyGeneratedText(launcher, ClipboardCopyBackText{text, {}}, u"SDK result"_s);
}
