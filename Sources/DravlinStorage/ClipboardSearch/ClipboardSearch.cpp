#include "ClipboardSearch/ClipboardSearch.h"

#include "ClipboardRecords/ClipboardRows.h"
#include "ClipboardSearch/ClipboardItemFilter.h"
#include "ClipboardSearch/ClipboardSearchTerms.h"
#include "ClipboardSearch/ClipboardTermIndex.h"

#include <QSet>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

const std::string itemOfRow = " FROM clipboard_items WHERE rowid = ?";

// Arabic and Hebrew write "the", "and" and "in" onto the next word. Short ones aren't looked for behind the Arabic
// "and", which many other words begin with.
constexpr struct {
    QStringView letters;
    qsizetype shortestWord;
} prefixes[] = {
    {u"ال", 2},
    {u"وال", 2},
    {u"بال", 2},
    {u"فال", 2},
    {u"کال", 2},
    {u"لل", 2},
    {u"و", 3},
    {u"ה", 2},
    {u"ו", 2},
    {u"ב", 2},
    {u"ל", 2},
    {u"מ", 2},
    {u"ש", 2},
    {u"כ", 2},
    {u"וה", 2},
    {u"שה", 2},
};

// A word that is looked for.
struct SoughtWord {
    explicit SoughtWord(const QString& word);

    qsizetype size;
    bool isWithinHalfSentences;
    std::string isInTerm; // a condition, with its values
    DatabaseValues values;
};

SoughtWord::SoughtWord(const QString& word) : size(word.size()), isWithinHalfSentences(isHalfSentence(word))
{
    if (isWithinHalfSentences) {
        isInTerm = ClipboardTermIndex::isHalfSentence + " AND instr(term, ?)";
        values = {word};
        return;
    }
    const auto addBeginning = [this](const QString& beginning) {
        isInTerm += isInTerm.empty() ? "(term >= ? AND term < ?" : " OR term >= ? AND term < ?";
        values.emplace_back(beginning);
        values.emplace_back(beginning + u"\U0010FFFF"_s); // a character that no term has
    };
    addBeginning(word);
    for (const auto& [letters, shortestWord] : prefixes) {
        if (word.size() >= shortestWord && letters.front().script() == word.front().script())
            addBeginning(letters.toString() + word);
    }
    isInTerm += ')';
}

// The identifiers of items, as views into one text.
struct ItemSet {
    QByteArray text;
    QSet<QByteArrayView> ids;
};

// Takes those that are also among the others, if there are any others.
ItemSet itemSet(QByteArrayView separatedIDs, const std::optional<ItemSet>& others)
{
    ItemSet items{separatedIDs.toByteArray(), {}};
    constexpr qsizetype sizeOfSeparatedID = 37;
    if (!others)
        items.ids.reserve(items.text.size() / sizeOfSeparatedID + 1);
    for (QByteArrayView left = items.text; !left.isEmpty();) {
        const qsizetype comma = left.indexOf(',');
        const QByteArrayView id = left.first(comma < 0 ? left.size() : comma);
        if (!others || others->ids.contains(id))
            items.ids.insert(id);
        left = left.sliced(std::min(id.size() + 1, left.size()));
    }
    return items;
}

// There are two ways to find the items that have a word. Gathering them all takes the longer, the more there are.
// Looking the word up for one item after another, in the order of the list, is slower for each but soon fills a page if
// most have it. Which is better depends on how often all words come together, so the first few lookups tell.
class PageSearch {
public:
    PageSearch(DatabaseConnection& connection, const ClipboardSearchQuery& query, const QStringList& words)
        : m_connection(connection), m_query(query)
    {
        // They are sorted, so a word that begins another one stands right before such a one, and adds nothing to it.
        for (qsizetype index = 0; index < words.size(); ++index) {
            if (index + 1 == words.size() || !words[index + 1].startsWith(words[index]))
                m_words.emplace_back(words[index]);
        }
        // Long words are rare, and the fewer items the first word leaves, the less the others cost.
        std::ranges::stable_sort(m_words, std::greater(), &SoughtWord::size);
    }

    QList<qint64> rowIDs();

private:
    bool gatherWords(double expectedLookups);
    void startPage();
    bool fillPage(double maximumLookups);
    DatabaseRows candidates();
    bool hasWord(const std::string& itemID, const SoughtWord& word);

    DatabaseConnection& m_connection;
    const ClipboardSearchQuery& m_query;
    std::vector<SoughtWord> m_words; // that are still to be looked up
    std::optional<ItemSet> m_gathered; // the items that have all the others

    // How far the page has come since the last gathering.
    std::optional<DatabaseRows> m_candidates;
    qint64 m_lookupCount = 0;
    qint64 m_matchCount = 0; // with those that the page begins behind
    QList<qint64> m_rowIDs;
};

QList<qint64> PageSearch::rowIDs()
{
    constexpr double firstLookups = 100;
    gatherWords(firstLookups / 2);
    startPage();
    for (double maximumLookups = firstLookups; !fillPage(maximumLookups);) {
        const double lookups = double(m_lookupCount);
        const double expectedLookups =
            lookups * double(m_query.offset + m_query.limit) / std::max(double(m_matchCount), 0.5);
        if (gatherWords(expectedLookups - lookups))
            startPage();
        maximumLookups = 2 * expectedLookups;
    }
    return m_rowIDs;
}

// Gathers the items of each word for which that takes less time than so many lookups. False if there is no such word.
bool PageSearch::gatherWords(double expectedLookups)
{
    constexpr double entriesGatheredDuringLookup = 20;
    constexpr double lookupsDuringScan = 2'000; // of all half sentences in a long history
    const auto gatheredWords = std::erase_if(m_words, [&](const SoughtWord& word) {
        if (m_gathered)
            expectedLookups = std::min(expectedLookups, double(m_gathered->ids.size()));
        const std::string entries = " FROM clipboard_search_terms WHERE " + word.isInTerm;
        if (word.isWithinHalfSentences) {
            if (expectedLookups < lookupsDuringScan)
                return false;
        } else {
            DatabaseValues values = word.values;
            values.emplace_back(qint64(expectedLookups * entriesGatheredDuringLookup / 2));
            if (m_connection.query("SELECT 1" + entries + " LIMIT 1 OFFSET ?", values).next())
                return false;
        }

        DatabaseRows rows = m_connection.query("SELECT group_concat(item_id)" + entries, word.values);
        rows.next();
        m_gathered = itemSet(rows.take<QByteArrayView>(), m_gathered);
        return true;
    });
    return gatheredWords > 0;
}

void PageSearch::startPage()
{
    m_candidates.reset(); // first, since the next ones may come from the same statement
    m_candidates.emplace(candidates());
    m_lookupCount = 0;
    m_matchCount = 0;
    m_rowIDs.clear();
}

// The items that may be on the page, in the order of the list.
DatabaseRows PageSearch::candidates()
{
    struct Order {
        std::string sql;
        std::string index;
    };
    static const Order pinnedFavoriteRecency{
        "pinned DESC, favorite DESC, last_captured_at DESC, id", "clipboard_items_pinned_favorite_recency"};
    static const Order pinnedRecency{"pinned DESC, last_captured_at DESC, id", "clipboard_items_pinned_recency"};
    // Favourites alone, or none at all, come in the same order either way. This index has them side by side.
    const Order& order = m_query.sortOrder == ClipboardSortOrder::pinnedRecency && !m_query.favorite
        ? pinnedRecency
        : pinnedFavoriteRecency;

    ClipboardItemFilter filter;
    filter.addKinds(m_query.contentKinds);
    filter.addIfGiven("source_bundle_id =", m_query.sourceBundleID);
    filter.addIfGiven("last_captured_at >=", m_query.capturedFrom);
    filter.addIfGiven("last_captured_at <=", m_query.capturedThrough);
    filter.addIfGiven("pinned =", m_query.pinned);
    filter.addIfGiven("favorite =", m_query.favorite);

    // Few items are sorted sooner than found among all others.
    std::string source = " INDEXED BY " + order.index;
    if (m_gathered) {
        const double gathered = double(m_gathered->ids.size());
        const auto all = m_connection.first<qint64>("SELECT last_rebuild_item_count FROM clipboard_search_state");
        const double passedOnTheWay = double(all.value_or(0)) * double(m_query.offset + m_query.limit) / gathered;
        constexpr double itemsPassedDuringSorting = 12;
        if (gathered * itemsPassedDuringSorting < passedOnTheWay) {
            std::string ids;
            for (const QByteArrayView id : m_gathered->ids)
                ids.append(ids.empty() ? "\"" : ",\"").append(id.data(), std::size_t(id.size())).append("\"");
            filter.sql += " AND id IN (SELECT value FROM json_each(?))";
            filter.values.emplace_back("[" + ids + "]");
            source = " INDEXED BY clipboard_items_id_recency";
        }
    }
    return m_connection.query(
        "SELECT rowid, id FROM clipboard_items" + source + " WHERE TRUE" + filter.sql + " ORDER BY " + order.sql,
        filter.values);
}

bool PageSearch::hasWord(const std::string& itemID, const SoughtWord& word)
{
    DatabaseValues values = word.values;
    values.emplace_back(itemID);
    return m_connection
        .query("SELECT 1 FROM clipboard_search_terms WHERE " + word.isInTerm + " AND item_id = ?", values)
        .next();
}

// Goes on where it stopped. Answers false if so many lookups in all aren't enough.
bool PageSearch::fillPage(double maximumLookups)
{
    while (m_rowIDs.size() < m_query.limit) {
        if (double(m_lookupCount) > maximumLookups)
            return false;
        if (!m_candidates->next())
            break;
        const auto rowID = m_candidates->take<qint64>();
        const auto id = m_candidates->take<QByteArrayView>();
        if (m_gathered && !m_gathered->ids.contains(id))
            continue;
        const std::string itemID(id.data(), std::size_t(id.size()));
        const bool hasWords = std::all_of(m_words.begin(), m_words.end(), [&](const SoughtWord& word) {
            ++m_lookupCount;
            return hasWord(itemID, word);
        });
        if (hasWords && ++m_matchCount > m_query.offset)
            m_rowIDs.append(rowID);
    }
    return true;
}

}

QList<StoredClipboardItem> ClipboardSearch::page(
    DatabaseConnection& connection, const ClipboardSearchQuery& query, const QStringList& terms)
{
    static const std::string sql = "SELECT " + ClipboardRows::itemColumns + itemOfRow;
    QList<StoredClipboardItem> items;
    for (const qint64 rowID : PageSearch(connection, query, terms).rowIDs())
        items += ClipboardRows::all(connection.query(sql, {rowID}), ClipboardRows::takeItem);
    return items;
}

QList<StoredClipboardItem> ClipboardSearch::pageOfBeginnings(DatabaseConnection& connection,
    const ClipboardSearchQuery& query, const QStringList& terms, const LongTextReader& read)
{
    static const std::string sql = "SELECT "
        + ClipboardRows::itemColumnsWithText("substr(normalized_text, 1, " + std::to_string(longestBeginning + 1) + ")")
        + itemOfRow;
    static const std::string wholeText = "SELECT normalized_text" + itemOfRow;
    QList<StoredClipboardItem> items;
    for (const qint64 rowID : PageSearch(connection, query, terms).rowIDs()) {
        const auto item = ClipboardRows::first(connection.query(sql, {rowID}), ClipboardRows::takeItem);
        if (!item)
            continue;
        items.append(*item);
        if (!read || item->normalizedText.value_or(QString()).size() <= longestBeginning)
            continue;
        DatabaseRows text = connection.query(wholeText, {rowID}); // which SQLite has just had in its hands
        if (text.next())
            read(item->id, text.take<QByteArrayView>());
    }
    return items;
}
