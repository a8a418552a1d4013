#include "Productivity/SnippetTemplateEngine.h"

#include "Base/Error.h"
#include "Base/UUID.h"

#include <QDateTime>

using namespace Qt::StringLiterals;
using enum SnippetExpansionError;

namespace {

void fill(QString& text, QLatin1StringView placeholder, const std::optional<QString>& value,
    SnippetExpansionError errorIfMissing)
{
    if (!text.contains(placeholder))
        return;
    if (!value)
        throw Error(errorIfMissing);
    text.replace(placeholder, *value);
}

QDateTime localTime(const SnippetExpansionContext& context)
{
    const qint64 sinceEpoch = millisecondsFromDate(context.now);
    return context.timeZone.isValid() ? QDateTime::fromMSecsSinceEpoch(sinceEpoch, context.timeZone)
                                      : QDateTime::fromMSecsSinceEpoch(sinceEpoch);
}

}

QString SnippetTemplateEngine::expand(const QString& content, const SnippetExpansionContext& context)
{
    const auto argument = context.argument.value_or(QString()).isEmpty() ? std::nullopt : context.argument;
    const QDateTime now = localTime(context);

    // What is filled in may hold placeholders that are filled in later.
    QString text = content;
    fill(text, "{{clipboard}}"_L1, context.clipboardText, clipboardUnavailable);
    fill(text, "{{selection}}"_L1, context.selectionText, selectionUnavailable);
    fill(text, "{{arg}}"_L1, argument, argumentRequired);
    fill(text, "{{argument}}"_L1, argument, argumentRequired);
    text.replace("{{date}}"_L1, now.toString(u"yyyy-MM-dd"));
    text.replace("{{time}}"_L1, now.toString(u"HH:mm"));
    // For a zone at offset zero Qt would write "+00:00" in place of "Z".
    text.replace("{{datetime}}"_L1, now.toOffsetFromUtc(now.offsetFromUtc()).toString(Qt::ISODate));
    text.replace("{{uuid}}"_L1, newLowerCaseUUID());
    return text;
}
