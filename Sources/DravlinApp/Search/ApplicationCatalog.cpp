#include "Search/ApplicationCatalog.h"

#include "Applications/InstalledApplications.h"
#include "Ranking/QueryNormalizer.h"
#include "Search/BestMatches.h"
#include "Search/Paths.h"

#include <QFileInfo>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

// "LibreOffice" is also found by its second word.
QString wordsApart(QString name)
{
    static const QRegularExpression nextWord(u"(?<=\\p{Ll})(?=\\p{Lu})"_s);
    return name.replace(nextWord, u" "_s);
}

}

struct ApplicationCatalog::Contents {
    struct Entry {
        DiscoveredApplication application;
        LauncherTextRanker::Candidate candidate;
        QStringList kinds; // normalized
    };

    explicit Contents(const QList<InstalledApplication>& installed);

    QList<InstalledApplication> source; // kept, since a later list could get its address
    std::vector<Entry> entries;
};

ApplicationCatalog::Contents::Contents(const QList<InstalledApplication>& installed) : source(installed)
{
    for (const InstalledApplication& found : installed) {
        if (!found.isListed)
            continue;
        const QFileInfo file(found.path);
        const QStringList keywords = QStringList{found.identifier} + found.keywords + found.kinds;
        QStringList mail = keywords.filter(u"email"_s, Qt::CaseInsensitive);
        mail.replaceInStrings(u"email"_s, u"e-mail"_s, Qt::CaseInsensitive); // so it is also found by its second word
        QStringList kinds;
        for (const QString& kind : found.kinds)
            kinds.append(QueryNormalizer::normalize(kind));
        if (found.isTerminal) // several desktops' own say neither in words
            kinds.append(u"terminal emulator"_s);
        if (found.isFileManager)
            kinds.append(u"file manager"_s);
        entries.push_back({{found.identifier + u'|' + found.path, found.name, found.identifier, found.path,
                               homeRelativePath(file.path()), found.iconName},
            LauncherTextRanker::Candidate(found.name,
                {found.identifier, file.completeBaseName(), found.originalName, wordsApart(found.name)},
                keywords + mail),
            kinds});
    }
    std::sort(entries.begin(), entries.end(), [](const Entry& left, const Entry& right) {
        const auto order = NaturalOrder::compare(left.application.name, right.application.name);
        return order != 0 ? order < 0 : left.application.path < right.application.path;
    });
}

ApplicationCatalog::ApplicationCatalog() = default;
ApplicationCatalog::~ApplicationCatalog() = default;

std::shared_ptr<const ApplicationCatalog::Contents> ApplicationCatalog::contents() const
{
    const QList<InstalledApplication> installed = InstalledApplications::all();
    const std::lock_guard lock(m_lock);
    if (!m_contents || !m_contents->source.isSharedWith(installed))
        m_contents = std::make_shared<Contents>(installed);
    return m_contents;
}

QList<DiscoveredApplication> ApplicationCatalog::allApplications() const
{
    const auto contents = this->contents(); // held, as a search on another thread may replace them
    QList<DiscoveredApplication> applications;
    for (const Contents::Entry& entry : contents->entries)
        applications.append(entry.application);
    return applications;
}

QList<ApplicationSearchMatch> ApplicationCatalog::search(
    const QString& query, qsizetype limit, LauncherTextRanker::Letters letters) const
{
    const QString normalizedQuery = LauncherTextRanker::normalizeForRanking(query);
    const QString kind = QueryNormalizer::normalize(query); // and not "terminal.", which begins the name of a file
    const auto contents = this->contents();
    QList<ApplicationSearchMatch> matches;
    for (const Contents::Entry& entry : contents->entries) {
        const bool isItsKind = entry.kinds.contains(kind);
        if (const auto score = entry.candidate.score(normalizedQuery, letters))
            matches.append({entry.application, *score, entry.candidate.isByChance(normalizedQuery, *score), isItsKind});
        else if (isItsKind)
            matches.append({entry.application, LauncherTextRanker::ofKeyword, false, true});
    }
    return bestMatches(matches, limit);
}
