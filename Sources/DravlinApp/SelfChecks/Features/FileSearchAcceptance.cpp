#include "SelfChecks/Modes.h"

#include "Base/Files.h"
#include "FileSearch/FileSearchProvider.h"
#include "SelfChecks/Fixtures.h"
#include "SelfChecks/Timing.h"

using namespace Qt::StringLiterals;

namespace {

enum class FileSearchAcceptanceError { warmSearchBudgetExceeded, fixtureCreationFailed, noReferenceMatch };
using enum FileSearchAcceptanceError;

QString describe(const Error<FileSearchAcceptanceError>& error)
{
    switch (error.kind) {
    case warmSearchBudgetExceeded:
        return u"Warm file search p95 %1 ms exceeded 120 ms budget."_s.arg(
            threeDecimals(std::get<double>(error.details.at(0).value)));
    case fixtureCreationFailed:
        return u"Local file-search acceptance fixture could not be created."_s;
    case noReferenceMatch:
        return u"Hybrid local file search did not find its accessible reference file."_s;
    }
    Q_UNREACHABLE();
}

QString searchFor(const QString& referencePath, const QString& root)
{
    FileSearchProvider provider({root});
    const auto search = [&] { return provider.search(u"4827"_s, 20); };
    const QList<FileSearchMatch> matches = search(); // on the disk, as there is no index yet
    const auto reference =
        std::ranges::find_if(matches, [&](const FileSearchMatch& match) { return match.item.path == referencePath; });
    require(reference != matches.end(), noReferenceMatch);

    provider.rebuildIndex();
    const double p95 =
        withinBudget(percentile95(samplesOf(8, search), P95Rule::nearestRank), 120, warmSearchBudgetExceeded);
    return u"%1 matches; warm search p95 %2 ms; reference match %3."_s.arg(
        QString::number(matches.size()), threeDecimals(p95), reference->item.name);
}

QString run()
{
    try {
        const auto folder = FixtureFolder::inCaches(u"file-search-acceptance"_s);
        const QString referencePath = folder.pathOf(u"Dravlin File Search 4827.txt"_s);
        Files::write(referencePath, "Dravlin local file search acceptance 4827");
        return searchFor(referencePath, folder.path());
    } catch (const Error<FileError>&) { // a search throws none
        throw Error(fixtureCreationFailed);
    }
}

}

// Finds one file in a folder of its own, first without the index and then in it.
const SelfCheckMode fileSearchAcceptance{
    "M2 file-search smoke"_L1, run, FailureEnding::described<FileSearchAcceptanceError>};
