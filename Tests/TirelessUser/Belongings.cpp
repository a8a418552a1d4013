#include "Belongings.h"

#include "Clipboard/ClipboardStorage.h"
#include "Documents/ProductivityStore.h"
#include "Documents/WindowLayoutStore.h"
#include "Documents/WorkflowStore.h"
#include "Documents/WorkspaceStore.h"
#include "System/PreferenceSuite.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace {

template <typename Record>
QStringList lines(const QList<Record>& records)
{
    QStringList lines;
    for (const Record& record : records)
        lines.append(lineOf(record));
    return lines;
}

QString line(const StoredClipboardItem& item)
{
    const bool isFormatted = item.metadataJSON.contains("\"html\""_L1); // and another copy than the same text without
    const QString kind = isFormatted ? u"formatted"_s : rawValue(item.contentKind);
    return kind + u' ' + item.copiedText().value_or(QString::number(item.byteSize));
}

}

QStringList Belongings::copiedTexts() const
{
    constexpr auto kind = "text "_L1;
    QStringList texts;
    for (const QString& copy : copies) {
        if (copy.startsWith(kind))
            texts.append(copy.sliced(kind.size()));
    }
    return texts;
}

QStringList Belongings::typableTexts() const
{
    QStringList texts = copiedTexts();
    texts.removeIf([](const QString& text) { return text.contains(u'\n'); });
    return texts;
}

Belongings storedBelongings()
{
    Belongings found;
    ClipboardSearchQuery all;
    all.limit = ClipboardSearchQuery::maximumLimit;
    const QList<StoredClipboardItem> copies =
        ClipboardStorage(ClipboardStoragePaths::applicationSupport(u"com.dravlin.app"_s)).search(all);
    for (const StoredClipboardItem& item : copies)
        found.copies.append(line(item));
    for (const StoredClipboardItem& item : copies) {
        if (item.pinned)
            found.marks.append("pinned "_L1 + line(item));
        if (item.favorite)
            found.marks.append("favorite "_L1 + line(item));
    }

    const ProductivityDocument productivity =
        ProductivityStore(ProductivityStorePaths::applicationSupport()).snapshot();
    found.quicklinks = lines(productivity.quicklinks);
    found.snippets = lines(productivity.snippets);
    const WorkspaceDocument workspace = WorkspaceStore(WorkspaceStorePaths::applicationSupport()).snapshot();
    found.notes = lines(workspace.notes);
    found.settings = {lineOf(workspace.preferences)};
    const PreferenceSuite files(u"com.quenzel.dravlin.files"_s);
    for (const QString& path : files.texts(u"filePinned"_s))
        found.marks.append("pinned "_L1 + path);
    for (const QString& path : files.texts(u"fileFavorites"_s))
        found.marks.append("favorite "_L1 + path);
    found.layouts = lines(WindowLayoutStore(WindowLayoutStorePaths::applicationSupport()).snapshot().layouts);
    found.workflows = lines(WorkflowStore::applicationSupport()->list());

    QFile opened(QDir::home().filePath(u"opened"_s));
    if (opened.open(QFile::ReadOnly))
        found.opened = QString::fromUtf8(opened.readAll()).split(u'\n', Qt::SkipEmptyParts);
    return found;
}
