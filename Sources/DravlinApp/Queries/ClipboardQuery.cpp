#include "Queries/LauncherSources.h"

#include "Calculator/LocalCalculator.h"
#include "Calculator/PlainSigns.h"
#include "Clipboard/ClipboardStorage.h"
#include "ClipboardSearch/ClipboardSearchTerms.h"
#include "Launcher/LauncherSearch.h"
#include "Launcher/SourceAnswer.h"
#include "Launcher/Unavailable.h"
#include "Queries/TypedSum.h"
#include "Ranking/LauncherTextRanker.h"
#include "Ranking/LongTextRanker.h"
#include "Recording/UserDefaultsClipboardExclusionStore.h"
#include "Text/NaturalOrder.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

namespace {

using Items = QList<StoredClipboardItem>;

Items read(const ClipboardStorage& storage, ClipboardSearchQuery query, qsizetype count,
    const ClipboardSearch::LongTextReader& readLongText = {})
{
    Items items;
    while (items.size() < count) {
        query.offset = items.size();
        query.limit = std::min<qint64>(count - items.size(), ClipboardSearchQuery::maximumLimit);
        const Items page = storage.list(query, readLongText);
        items += page;
        if (page.size() < query.limit)
            break;
    }
    return items;
}

bool isImage(const StoredClipboardItem& item) { return item.contentKind == StoredClipboardContentKind::image; }

// Most images have no other name than that of their rows.
bool isNameOfImages(const QString& word)
{
    constexpr qsizetype fewestLetters = 3; // "im" is a word in other languages
    return word.size() >= fewestLetters && u"images"_s.startsWith(word);
}

Items imagesByName(const ClipboardStorage& storage, const LauncherSearch& search, qsizetype count)
{
    QStringList words = search.route.normalizedSearchText.split(u' ');
    if (words.removeIf(isNameOfImages) == 0)
        return {};
    return read(storage, {.text = words.join(u' '), .contentKinds = {StoredClipboardContentKind::image}}, count);
}

bool putsFavoritesFirst(const LauncherSearch& search)
{
    return search.preferences.clipboardFavoriteOrdering == ClipboardFavoriteOrdering::prioritized;
}

// Each item once, even if the history changed from one page to the next.
Items ordered(const Items& items, bool areFavoritesFirst)
{
    QHash<QString, StoredClipboardItem> latest;
    for (const StoredClipboardItem& item : items)
        latest.insert(item.id, item);

    const auto rank = [&](const StoredClipboardItem& item) {
        // Viewers copy a picture together with its file, of which image editors take nothing.
        const bool isFile = item.contentKind == StoredClipboardContentKind::fileURL;
        return std::tuple(item.pinned, areFavoritesFirst && item.favorite, item.lastCapturedAt, !isFile);
    };
    Items unique = latest.values();
    std::sort(unique.begin(), unique.end(), [&](const auto& left, const auto& right) {
        return rank(left) != rank(right) ? rank(left) > rank(right) : NaturalOrder::compare(left.id, right.id) < 0;
    });
    return unique;
}

QString textOf(const StoredClipboardItem& item)
{
    return item.readableText().value_or(item.searchableOCRText.value_or(QString()));
}

// How well the items of one search fit what was typed.
class TextRanks {
public:
    TextRanks(const QString& typed, std::stop_token stop)
        : m_query(LauncherTextRanker::normalizeForRanking(typed)), m_ranker(m_query),
          m_foldedRanker(foldedForSearch(m_query)), m_isWithoutAccents(foldedForSearch(m_query) == m_query),
          m_stop(std::move(stop))
    {
    }

    // Ranks them while they are read, as they are kept in part only.
    ClipboardSearch::LongTextReader readerOfLongTexts()
    {
        if (m_query.isEmpty())
            return {};
        return [this](const QString& itemID, QByteArrayView text) {
            if (!m_stop.stop_requested())
                m_ofLongTexts.insert(itemID, m_ranker.scoreUtf8(text).value_or(0));
        };
    }

    int of(const StoredClipboardItem& item) const
    {
        constexpr int ofAll = 100;
        if (m_query.isEmpty())
            return ofAll;
        const auto known = m_ofLongTexts.constFind(item.id);
        return known != m_ofLongTexts.constEnd() ? *known : ofShortText(item);
    }

private:
    int ofShortText(const StoredClipboardItem& item) const
    {
        constexpr int ofWords = 360; // whatever is listed has all of them, in whatever order
        // "duong" finds "Đường", too, above files that merely have these letters somewhere, and below what begins so.
        constexpr int ofAccented = 600, lossByAccents = 240;
        const QString text = textOf(item);
        auto rank = m_ranker.score(text);
        const auto mayBeAccented = [](QChar unit) {
            return unit.unicode() >= 0x80 && (unit.isLetter() || unit.isMark());
        };
        // "jose" has its letters in "José Mendes" by chance.
        const bool isByChance = m_isWithoutAccents && rank <= LauncherTextRanker::bestOfScattered
            && std::ranges::any_of(text, mayBeAccented);
        if (!rank || isByChance) {
            if (const auto folded = m_foldedRanker.score(foldedForSearch(text)))
                rank = std::max({rank.value_or(0), std::min(*folded, ofAccented),
                    m_isWithoutAccents ? *folded - lossByAccents : 0});
        }
        // Whoever types "documents" means that folder, and nothing that was copied from it.
        if (item.contentKind == StoredClipboardContentKind::fileURL)
            rank = std::min(rank, m_ranker.score(text.section(u'/', -1, -1, QString::SectionSkipEmpty)));
        // A colour is also found by its value, however it was spelled.
        if (!rank && item.contentKind == StoredClipboardContentKind::color)
            rank = m_ranker.score(item.normalizedText.value_or(QString()));
        return rank.value_or(ofWords);
    }

    QString m_query;
    LongTextRanker m_ranker;
    LongTextRanker m_foldedRanker;
    bool m_isWithoutAccents;
    std::stop_token m_stop;
    QHash<QString, int> m_ofLongTexts;
};

int bonusOfPlace(qsizetype position) { return std::max(0, 80 - 3 * int(position)); }

int bonus(const StoredClipboardItem& item, qsizetype position, bool areFavoritesFirst, Date now)
{
    return (item.pinned ? 300 : 120) + (areFavoritesFirst && item.favorite ? 120 : 0) + bonusOfPlace(position)
        + (now - item.lastCapturedAt < std::chrono::hours(1) ? 45 : 0);
}

// What a snippet has inserted often begins with its name, and holds the time of then. And the text in a screenshot has
// words of all kinds, such as the names of folders.
bool isRarelyMeant(const StoredClipboardItem& item)
{
    const bool isFromSnippet = item.sourceDisplayName == QCoreApplication::applicationName();
    return !item.pinned && !item.favorite && (isFromSnippet || isImage(item));
}

QList<UnifiedLauncherResult> scored(const Items& items, const TextRanks& ranks, const std::optional<UnansweredSum>& sum,
    const LauncherSearch& search, std::stop_token stop)
{
    const bool isAmongOthers = search.route.scope == LauncherQueryScope::all && !search.isBrowsing();
    QList<UnifiedLauncherResult> results;
    for (const StoredClipboardItem& item : items) {
        if (stop.stop_requested())
            break;
        if (sum && !sum->isIn(textOf(item)))
            continue;
        const int rank = ranks.of(item);
        const bool isBelowOthers = isAmongOthers && rank < LauncherTextRanker::ofWholeName && isRarelyMeant(item);
        const int extra = isBelowOthers ? 0 : bonus(item, results.size(), putsFavoritesFirst(search), search.now);
        results.append({item, rank + extra});
    }
    return results;
}

// Whoever types "image" means whatever begins so, such as a program or a quicklink, then the newest images, and then a
// link that has the word. Images and texts are counted apart, so that many of one kind don't hide the other.
void putImagesAboveLinks(QList<UnifiedLauncherResult>& results, const TextRanks& ranks, bool areFavoritesFirst)
{
    constexpr int ofImage = LauncherTextRanker::ofTitleStart - 1;
    constexpr int ofLink = ofImage - 20;
    qsizetype images = 0, links = 0;
    for (UnifiedLauncherResult& result : results) {
        const auto& item = *result.as<StoredClipboardItem>();
        const bool isMarked = item.pinned || (areFavoritesFirst && item.favorite);
        if (isImage(item))
            result.score = ofImage + bonusOfPlace(images++);
        else if (!isMarked && ranks.of(item) < LauncherTextRanker::ofTitleStart)
            result.score = std::min(result.score, ofLink + bonusOfPlace(links++));
    }
}

// The items with the text that is searched. Without one: the newest, and wherever they stand in the history all pinned
// items and, if the user wants it so, all favourites.
SourceAnswer findItems(const ClipboardStorage& storage, const LauncherSearch& search, std::stop_token stop)
{
    using enum ClipboardSortOrder;
    constexpr qsizetype maximumLimit = LauncherSearch::maximumLimit;
    const bool areFavoritesFirst = putsFavoritesFirst(search);
    const bool areFavoritesAdded = search.isBrowsing() && search.preferences.alwaysShowClipboardFavorites;
    const auto notIf = [](bool isAddedAnyway) { return isAddedAnyway ? std::optional(false) : std::nullopt; };

    TextRanks ranks(search.route.searchText, stop);
    // One more than wanted tells whether there are more.
    Items items = read(storage,
        {.text = search.route.searchText,
            .pinned = notIf(search.isBrowsing()),
            .favorite = notIf(areFavoritesAdded),
            .sortOrder = areFavoritesFirst ? pinnedFavoriteRecency : pinnedRecency},
        std::min(search.limit + 1, maximumLimit), ranks.readerOfLongTexts());
    SourceAnswer answer;
    if (search.isBrowsing())
        answer.hasMore = items.size() > search.limit;
    items.resize(std::min(items.size(), search.limit));

    // They get half of the rows where links and other texts with that word would take all.
    const Items images = imagesByName(storage, search, search.limit - std::min(items.size(), search.limit / 2));
    items.resize(std::min(items.size(), search.limit - images.size()));
    items += images;
    if (search.isBrowsing())
        items += read(storage, {.pinned = true, .sortOrder = pinnedRecency}, maximumLimit - items.size());
    if (areFavoritesAdded)
        items +=
            read(storage, {.pinned = false, .favorite = true, .sortOrder = pinnedRecency}, maximumLimit - items.size());

    answer.results = scored(ordered(items, areFavoritesFirst), ranks, typedSum(search, &storage), search, stop);
    if (isNameOfImages(search.route.normalizedSearchText) && std::ranges::any_of(items, isImage))
        putImagesAboveLinks(answer.results, ranks, areFavoritesFirst);
    return answer;
}

std::optional<QString> whyCopiesAreMissing(const ClipboardStorage& storage)
{
    if (storage.isMissingLastCopy())
        return u"Your last copy could not be saved. Is the disk full?"_s;
    try {
        UserDefaultsClipboardExclusionStore::shared()->excludedBundleIdentifiers();
        return std::nullopt;
    } catch (const AnyError& error) {
        qWarning("No copy is recorded, since any application may be excluded: %s", error.what());
        return u"Nothing is recorded: the list of excluded apps can’t be read."_s;
    }
}

// Japanese input methods write "１５０−００４１" for the "150-0041" that was copied.
LauncherSearch withPlainNumber(LauncherSearch search)
{
    QString& typed = search.route.searchText;
    if (LocalCalculator::looksLikeCalculation(typed, search.decimalSign))
        typed = withPlainSigns(typed);
    return search;
}

// With a word on whatever is wrong.
SourceAnswer answer(const ClipboardStorage* storage, const LauncherSearch& search, std::stop_token stop)
{
    try {
        if (storage) {
            SourceAnswer items = findItems(*storage, search, stop);
            items.notice = whyCopiesAreMissing(*storage);
            return items;
        }
    } catch (const std::exception& error) {
        qWarning("The clipboard history can't be searched: %s", error.what());
    }
    return {.notice = Unavailable::clipboardHistory};
}

}

SourceQuery clipboardQuery(const LauncherSearch& search, const LauncherServices& services)
{
    // Also before anything is typed, when no other source is asked.
    if (!search.route.includes(LauncherQueryScope::clipboard))
        return {};
    return [search = withPlainNumber(search), storage = services.storage](std::stop_token stop) {
        SourceAnswer items = answer(storage.get(), search, stop);
        if (!search.isBrowsing() && search.route.scope != LauncherQueryScope::clipboard)
            items.notice.reset(); // other sources have found what was looked for
        return items;
    };
}
