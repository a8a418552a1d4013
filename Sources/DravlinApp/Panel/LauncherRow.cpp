#include "Panel/LauncherRow.h"

#include "Desktop/DesktopWords.h"
#include "Panel/RelativeDate.h"

using namespace Qt::StringLiterals;

namespace {

QString joined(QStringList parts)
{
    parts.removeAll(QString());
    return parts.join(u"  •  "_s);
}

QList<LauncherBadge> markBadges(LauncherMarks marks, const QString& whatIsMarked = {})
{
    QList<LauncherBadge> badges;
    if (marks.isPinned)
        badges.append({u"pin.fill"_s, u"Pinned"_s + whatIsMarked});
    if (marks.isFavorite)
        badges.append({u"star.fill"_s, u"Favorite"_s + whatIsMarked});
    return badges;
}

struct ClipboardKind {
    QString symbol;
    std::optional<QString> text;
};

ClipboardKind clipboardKind(const StoredClipboardItem& item)
{
    using enum StoredClipboardContentKind;
    switch (item.contentKind) {
    case text:
        return {u"doc.text"_s, item.normalizedText};
    case url:
        return {u"link"_s, item.normalizedText};
    case fileURL:
        return {u"doc"_s, item.normalizedText};
    case image:
        return {u"photo"_s, item.searchableOCRText.value_or(u"Image"_s)};
    case color:
        return {u"paintpalette"_s, item.normalizedText};
    case richText:
        return {u"textformat"_s, item.normalizedText.value_or(u"Rich text"_s)};
    }
    return {};
}

QString onOneLine(QString text)
{
    // Copied texts can have millions of characters, and two lines of a row show a few hundred.
    constexpr qsizetype moreThanShown = 500;
    text.truncate(moreThanShown);
    return text.replace("\r\n"_L1, " "_L1).replace(u'\n', u' ').replace(u'\r', u' ');
}

LauncherRow row(const StoredClipboardItem& item, LauncherMarks marks, Date now)
{
    const ClipboardKind kind = clipboardKind(item);
    const QString title = onOneLine(kind.text.value_or(QString()));
    QList<LauncherBadge> badges = markBadges(marks);
    if (item.contentKind == StoredClipboardContentKind::image
        && item.enrichmentState == rawValue(ClipboardEnrichmentState::ocrProcessing))
        badges.append({{}, u"Reading text…"_s});
    return {
        .symbol = kind.symbol,
        .title = title.isEmpty() ? u"Clipboard item"_s : title,
        .badges = badges,
        .subtitle = joined({item.sourceDisplayName.value_or(QString()), relativeDate(item.lastCapturedAt, now),
            item.captureCount >= 2 ? u"×"_s + QString::number(item.captureCount) : QString()}),
        .kind = u"Clipboard"_s,
        .actionSymbol = u"arrow.turn.down.left"_s,
        .hint = u"Pastes this clipboard item into the previous app"_s,
    };
}

LauncherRow row(const ApplicationSearchMatch& match, LauncherMarks marks, Date)
{
    return {
        .symbol = u"app"_s,
        .title = match.application.name,
        .badges = markBadges(marks, u" application"_s),
        .subtitle = match.application.pathHint,
        .kind = u"App"_s,
        .actionSymbol = u"arrow.up.forward.app"_s,
        .hint = u"Opens this application"_s,
    };
}

LauncherRow row(const FileSearchMatch& match, LauncherMarks marks, Date now)
{
    const DiscoveredFileItem& item = match.item;
    const QString symbol = item.isDirectory ? u"folder"_s : u"doc"_s;
    return {
        .symbol = symbol,
        .title = item.name,
        .badges = markBadges(marks, u" file"_s),
        .subtitle =
            joined({item.pathHint, item.modificationDate ? relativeDate(*item.modificationDate, now) : QString()}),
        .kind = item.isDirectory ? u"Folder"_s : u"File"_s,
        .actionSymbol = symbol,
        .hint = item.isDirectory ? u"Opens this folder"_s : u"Opens this file"_s,
    };
}

LauncherRow row(const CalculationResult& result, LauncherMarks, Date)
{
    return {
        .symbol = u"equal.circle"_s,
        .title = result.value,
        .subtitle = joined({result.title, result.detail.value_or(QString())}),
        .kind = u"Calc"_s,
        .actionSymbol = u"arrow.turn.down.left"_s,
        .hint = u"Inserts this calculation result into the previous app"_s,
    };
}

LauncherRow row(const DeveloperUtilityResult& result, LauncherMarks, Date)
{
    return {
        .symbol = u"hammer"_s,
        .title = onOneLine(result.output),
        .subtitle = joined({result.title, result.detail}),
        .kind = u"Utility"_s,
        .actionSymbol = u"arrow.turn.down.left"_s,
        .hint = u"Inserts this utility result into the previous app"_s,
    };
}

LauncherRow row(const CommandDescriptor& command, LauncherMarks, Date)
{
    return {
        .symbol = command.iconName,
        .title = desktopWords(command.title),
        .subtitle = desktopWords(command.subtitle.value_or(QString())),
        .kind = u"Command"_s,
        .actionSymbol = u"return"_s,
        .hint = u"Runs this Dravlin action"_s,
    };
}

}

LauncherRow launcherRow(const UnifiedLauncherResult& result, LauncherMarks marks, Date now)
{
    return std::visit([&](const auto& found) { return row(found, marks, now); }, result.found);
}
