#pragma once

#include "Look/Table.h"
#include "Text/Words.h"

#include <functional>

// An event or a contact as its window needs it.
struct AgendaEntry {
    Table::Row row;
    QString details; // for the clipboard
};

// What one read brought. Its texts are made once, in the background, so that typing has only to choose among them.
struct AgendaContents {
    QString status;
    std::function<QList<AgendaEntry>(const QString& query)> matching;

    template <typename Summary>
    using Filter = QList<Summary> (*)(const QList<Summary>&, const QString& query, int limit);

    template <typename Summary>
    AgendaContents(const QString& sentence, const QList<Summary>& summaries, AgendaEntry (*entryOf)(const Summary&),
        Filter<Summary> filter)
        : status(sentence)
    {
        QList<AgendaEntry> entries;
        std::ranges::transform(summaries, std::back_inserter(entries), entryOf);
        matching = [summaries, entries, filter](const QString& query) {
            QList<AgendaEntry> found;
            for (const Summary& summary : filter(summaries, query, int(summaries.size())))
                found.append(entries[summaries.indexOf(summary)]);
            return found;
        };
    }
};

// What a status adds when not every calendar or address book has answered.
inline QString unreadRemark(int unreadSources, const QString& source)
{
    return unreadSources > 0 ? QStringLiteral(" %1 could not be read.").arg(counted(unreadSources, source)) : QString();
}
