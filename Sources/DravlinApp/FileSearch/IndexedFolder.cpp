#include "FileSearch/IndexedFolder.h"

#include "FileSearch/FileRelevance.h"
#include "Search/Paths.h"

#include <QStringBuilder>

quint64 IndexedFolder::lettersOf(QStringView text)
{
    quint64 letters = 0;
    for (const QChar letter : text)
        letters |= quint64(1) << (letter.unicode() % 64);
    return letters;
}

quint64 IndexedFolder::pairsOf(const QString& text)
{
    quint64 pairs = 0;
    for (qsizetype index = 1; index < text.size(); ++index)
        pairs |= quint64(1) << ((text[index - 1].unicode() * 37 + text[index].unicode()) % 64);
    return pairs;
}

IndexedFolder::IndexedFolder(const QString& path)
    : m_path(path), m_normalizedHint(LauncherTextRanker::normalizeForRanking(homeRelativePath(path)) % u' ')
{
}

void IndexedFolder::add(const FoundFile& file)
{
    const FileNameParts parts(file.name);
    const QString normalizedName = LauncherTextRanker::normalizeForRanking(file.name);
    const QString normalizedBase = LauncherTextRanker::normalizeForRanking(parts.base);
    m_traits.push_back({lettersOf(normalizedName),
        pairsOf(u' ' % normalizedName % u'\n' % normalizedName % u'\n' % normalizedBase % u'\n')});
    const QByteArray candidate = LauncherTextRanker::Candidate(file.name, {parts.base}, parts.extension).packed();
    m_entries.push_back({file.modificationDate, quint32(m_names.size()), quint32(m_candidates.size()),
        quint16(file.name.size()), quint16(candidate.size()), file.isDirectory});
    m_names += file.name;
    m_candidates += candidate;
}

void IndexedFolder::finish()
{
    m_entries.shrink_to_fit();
    m_traits.shrink_to_fit();
    m_names.squeeze();
    m_candidates.squeeze();
}

bool IndexedFolder::operator==(const IndexedFolder& other) const
{
    return m_path == other.m_path && m_names == other.m_names && m_entries == other.m_entries;
}

FoundFile IndexedFolder::file(const Entry& entry) const
{
    return {m_path, name(entry).toString(), entry.isDirectory, entry.modificationDate};
}

LauncherTextRanker::Candidate IndexedFolder::candidate(const Entry& entry) const
{
    return LauncherTextRanker::Candidate::unpacked(
        QByteArrayView(m_candidates).sliced(entry.candidateStart, entry.candidateSize));
}
