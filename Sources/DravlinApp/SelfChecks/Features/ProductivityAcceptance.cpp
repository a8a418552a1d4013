#include "SelfChecks/Modes.h"

#include "Calculator/DeveloperUtilityEngine.h"
#include "Calculator/LocalCalculator.h"
#include "Productivity/QuicklinkResolver.h"
#include "Productivity/SnippetTemplateEngine.h"
#include "SelfChecks/Features/DocumentFixtures.h"
#include "SelfChecks/Fixtures.h"
#include "SelfChecks/Timing.h"

using namespace Qt::StringLiterals;

namespace {

enum class ProductivityAcceptanceError {
    warmSearchBudgetExceeded,
    persistenceMismatch,
    quicklinkResolutionMismatch,
    snippetExpansionMismatch,
    calculatorMismatch,
    utilityMismatch,
    importExportMismatch,
    tamperDetectionMismatch
};
using enum ProductivityAcceptanceError;

QString describe(const Error<ProductivityAcceptanceError>& error)
{
    switch (error.kind) {
    case warmSearchBudgetExceeded:
        return u"M3 in-memory productivity search p95 %1 ms exceeded 25 ms budget."_s.arg(
            threeDecimals(std::get<double>(error.details.at(0).value)));
    case persistenceMismatch:
        return u"M3 productivity persistence did not survive a store restart."_s;
    case quicklinkResolutionMismatch:
        return u"M3 parameterized Quicklink search/resolution produced the wrong target."_s;
    case snippetExpansionMismatch:
        return u"M3 Snippet search/placeholder expansion produced the wrong text."_s;
    case calculatorMismatch:
        return u"M3 local Calculator arithmetic/conversion result was incorrect."_s;
    case utilityMismatch:
        return u"M3 developer utility result was incorrect."_s;
    case importExportMismatch:
        return u"M3 checksummed Productivity export/import did not round-trip."_s;
    case tamperDetectionMismatch:
        return u"M3 productivity archive tampering was not rejected before import."_s;
    }
    Q_UNREACHABLE();
}

constexpr auto quicklinkID = "acceptance.quicklink"_L1;
constexpr auto snippetID = "acceptance.snippet"_L1;
constexpr auto strategy = ProductivityImportStrategy::mergeKeepExisting;

void storeFixtures(const ProductivityStorePaths& paths)
{
    ProductivityStore store(paths);
    Quicklink quicklink =
        fixtureQuicklink(quicklinkID, u"Apple Search"_s, u"/search/?q={{query}}"_s, {u"apple"_s}, {u"docs"_s});
    quicklink.favorite = true;
    store.upsertQuicklink(quicklink);
    store.upsertSnippet(fixtureSnippet(snippetID, u"Acceptance Greeting"_s, u"hello"_s,
        u"Hello {{arg}} — {{date}} — {{clipboard}}"_s, {u"greet"_s}, {u"acceptance"_s}));
}

bool holdsTheFixtures(const ProductivityDocument& document)
{
    return document.quicklinks.size() == 1 && document.quicklinks.first().id == quicklinkID
        && document.snippets.size() == 1 && document.snippets.first().id == snippetID;
}

void checkQuicklink(const ProductivitySearchIndex& index)
{
    const QuicklinkMatch match = index.quicklinks(u"apple Swift concurrency"_s, 10).value(0);
    require(match.argument == u"Swift concurrency"_s, quicklinkResolutionMismatch);
    const QuicklinkResolution resolution = QuicklinkResolver::resolve(match.quicklink, match.argument);
    const Address* address = std::get_if<Address>(&resolution);
    require(address && address->text().contains("Swift%20concurrency"_L1), quicklinkResolutionMismatch);
}

void checkSnippet(const ProductivitySearchIndex& index)
{
    const SnippetMatch match = index.snippets(u"hello Team"_s, std::nullopt, 10).value(0);
    require(match.argument == u"Team"_s, snippetExpansionMismatch);
    const QString text = SnippetTemplateEngine::expand(match.snippet.content,
        {u"Clipboard"_s, std::nullopt, match.argument, Date(std::chrono::seconds(1'704'067'200)), QTimeZone::utc()});
    require(text.contains("Hello Team"_L1) && text.contains("Clipboard"_L1), snippetExpansionMismatch);
}

void checkCalculations()
{
    const auto valueOf = [](const QString& query) { return LocalCalculator::evaluate(query, currentDate()).value; };
    require(valueOf(u"(12 + 3) * 4"_s) == "60"_L1, calculatorMismatch);
    require(valueOf(u"10 km to mi"_s).contains("mi"_L1, Qt::CaseInsensitive), calculatorMismatch);
    require(DeveloperUtilityEngine::run(u"sha256 abc"_s, currentDate()).output
            == "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"_L1,
        utilityMismatch);
}

ProductivityDocument checkArchive(ProductivityStore& source, const FixtureFolder& folder)
{
    const QString archive = folder.pathOf(u"m3-acceptance.dravlin-productivity.json"_s);
    source.exportArchive(archive);
    ProductivityStore store(ProductivityStorePaths(folder.pathOf(u"import"_s)));
    const ProductivityImportReport preview = store.previewImport(archive, strategy);
    require(preview.quicklinksAdded == 1 && preview.snippetsAdded == 1, importExportMismatch);
    store.importArchive(archive, strategy);
    const ProductivityDocument imported = store.snapshot();
    require(holdsTheFixtures(imported), importExportMismatch);

    const QString tampered = folder.pathOf(u"m3-acceptance-tampered.dravlin-productivity.json"_s);
    require(writeTamperedCopy(archive, {u"payload"_s, u"quicklinks"_s}, tampered), tamperDetectionMismatch);
    const bool wasRefused =
        isRefused(ProductivityStoreError::invalidArchiveChecksum, [&] { store.previewImport(tampered, strategy); });
    require(wasRefused && store.snapshot() == imported, tamperDetectionMismatch);
    return imported;
}

double warmSearchP95()
{
    ProductivityDocument document;
    for (int count = 0; count < 1000; ++count) {
        const QString number = QString::number(count);
        document.quicklinks.append(fixtureQuicklink("perf.q."_L1 + number, "Project Documentation "_L1 + number,
            u'/' + number, {"doc"_L1 + number}, {u"project"_s, u"documentation"_s}));
        document.snippets.append(fixtureSnippet("perf.s."_L1 + number, "Response Template "_L1 + number,
            "reply"_L1 + number, "Response "_L1 + number, {}, {u"response"_s, u"template"_s}));
    }
    const ProductivitySearchIndex index(document);
    int round = 0;
    const auto search = [&] {
        if (round++ % 2 == 0)
            index.quicklinks(u"doc777"_s, 20);
        else
            index.snippets(u"reply777"_s, std::nullopt, 20);
    };
    return percentile95(samplesOf(80, search, 2), P95Rule::nearestRank);
}

QString run()
{
    const auto folder = FixtureFolder::inCaches(u"m3-productivity-acceptance"_s);
    const ProductivityStorePaths paths(folder.pathOf(u"source"_s));
    storeFixtures(paths);
    ProductivityStore restarted(paths);
    require(holdsTheFixtures(restarted.snapshot()), persistenceMismatch);

    checkQuicklink(restarted.searchIndex());
    checkSnippet(restarted.searchIndex());
    checkCalculations();
    const ProductivityDocument imported = checkArchive(restarted, folder);
    const double p95 = withinBudget(warmSearchP95(), 25, warmSearchBudgetExceeded);
    return u"%1 Quicklink + %2 Snippet round-trip; warm indexed 1k-item search p95 %3 ms; "
           "calculator/utilities/checksummed import-export + tamper rejection PASS."_s.arg(
               QString::number(imported.quicklinks.size()), QString::number(imported.snippets.size()),
               threeDecimals(p95));
}

}

// A quicklink and a snippet from their store to their use, and through an archive into another store.
const SelfCheckMode productivityAcceptance{
    "M3 productivity smoke"_L1, run, FailureEnding::described<ProductivityAcceptanceError>};
