#include "Belongings.h"

#include "Clipboard/ClipboardStorage.h"
#include "Documents/ProductivityStore.h"
#include "Documents/WindowLayoutStore.h"
#include "Documents/WorkflowStore.h"
#include "Documents/WorkspaceStore.h"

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
    const QString kind = rawValue(item.contentKind);
    return kind + u' ' + item.copiedText().value_or(QString::number(item.byteSize));
}

}

Belongings storedBelongings()
{
    Belongings found;
    ClipboardSearchQuery all;
    all.limit = ClipboardSearchQuery::maximumLimit;
    for (const StoredClipboardItem& item :
        ClipboardStorage(ClipboardStoragePaths::applicationSupport(u"com.dravlin.app"_s)).search(all))
        found.copies.append(line(item));

    const ProductivityDocument productivity =
        ProductivityStore(ProductivityStorePaths::applicationSupport()).snapshot();
    found.quicklinks = lines(productivity.quicklinks);
    found.snippets = lines(productivity.snippets);
    found.notes = lines(WorkspaceStore(WorkspaceStorePaths::applicationSupport()).snapshot().notes);
    found.layouts = lines(WindowLayoutStore(WindowLayoutStorePaths::applicationSupport()).snapshot().layouts);
    found.workflows = lines(WorkflowStore::applicationSupport()->list());

    QFile opened(QDir::home().filePath(u"opened"_s));
    if (opened.open(QFile::ReadOnly))
        found.opened = QString::fromUtf8(opened.readAll()).split(u'\n', Qt::SkipEmptyParts);
    return found;
}
