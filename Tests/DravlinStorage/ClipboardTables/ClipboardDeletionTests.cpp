#include "ClipboardRecords/ClipboardStorageError.h"
#include "DravlinStorage/Clipboard/ClipboardStorageTesting.h"

#include <limits>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class ClipboardDeletionTests : public ClipboardStorageTesting {
protected:
    // Unpinned texts "a" to "c" of 60, 30 and 20 bytes, an address "u" and a pinned text "p", from new to old.
    void SetUp() override
    {
        const auto add = [this](const ClipboardCapturedContent& content, std::chrono::hours age) {
            return storage.persist(event({content}, noon - age)).insertedItemIDs.first();
        };
        add(ClipboardTextContent{QString(60, u'a'), {}}, 1h);
        add(ClipboardTextContent{QString(30, u'b'), {}}, 2h);
        add(ClipboardTextContent{QString(20, u'c'), {}}, 3h);
        add(ClipboardURLContent{*Address::parse(u"u:x"_s)}, 4h);
        storage.setPinned(add(ClipboardTextContent{u"p"_s, {}}, 5h), true);
    }

    QString left() const
    {
        QString initials;
        for (const StoredClipboardItem& item : storage.search({}))
            initials += item.normalizedText->first(1);
        std::sort(initials.begin(), initials.end());
        return initials;
    }
};

TEST_F(ClipboardDeletionTests, clearsWhatMeetsAllCriteria)
{
    using Criteria = ClipboardDeleteCriteria;
    using Kind = StoredClipboardContentKind;
    const std::pair<Criteria, QString> cases[] = {
        {Criteria::dateRange(noon - 59min, {}, Criteria::PinnedItems::include), u"abcpu"_s},
        {Criteria::types({Kind::image, Kind::color}, Criteria::PinnedItems::include), u"abcpu"_s},
        {Criteria::dateRange({}, noon - 4h, Criteria::PinnedItems::spare), u"abcp"_s},
        {{.contentKinds = {Kind::text}, .capturedFrom = noon - 2h, .capturedThrough = noon - 2h}, u"acp"_s},
        {Criteria::unpinned(), u"p"_s},
        {Criteria::all(), u""_s},
    };
    for (const auto& [criteria, expected] : cases) {
        const qsizetype before = left().size();
        EXPECT_EQ(storage.clearHistory(criteria).deletedItemCount, before - expected.size());
        EXPECT_EQ(left(), expected);
    }
    EXPECT_TRUE(storage.search({.text = u"a"_s}).isEmpty());
    EXPECT_EQ(storage.health().searchLastRebuildItemCount, 0);
}

TEST_F(ClipboardDeletionTests, retainsPinnedItemsAndTheNewest)
{
    using Kind = StoredClipboardContentKind;
    const std::pair<ClipboardRetentionPolicy, QString> cases[] = {
        {{}, u"abcpu"_s},
        {{.maxAge = 4 * 3600.0}, u"abcpu"_s}, // "u" is exactly as old
        {{.maxItemCount = 1, .contentKinds = {Kind::url}}, u"abcpu"_s},
        {{.maxTotalBytes = 100, .contentKinds = {Kind::text}}, u"abpu"_s},
        {{.maxItemCount = 2}, u"abp"_s},
        {{.maxAge = 1.5 * 3600, .maxItemCount = 1, .maxTotalBytes = 60}, u"ap"_s},
        {{.maxTotalBytes = 0}, u"p"_s},
        {{.maxAge = 0, .maxItemCount = 0}, u"p"_s},
    };
    for (const auto& [policy, expected] : cases) {
        storage.applyRetention(policy, noon);
        EXPECT_EQ(left(), expected);
    }

    const ClipboardTextContent texts[] = {{u"x"_s, {}}, {u"y"_s, {}}, {u"z"_s, {}}};
    const QStringList ids = storage.persist(event({texts[0], texts[1], texts[2]})).insertedItemIDs;
    storage.applyRetention({.maxItemCount = 1}, noon);
    EXPECT_TRUE(storage.item(*std::max_element(ids.begin(), ids.end()))) << "of equal times, the last counts as newest";
}

TEST_F(ClipboardDeletionTests, refusesImpossibleLimits)
{
    const std::pair<ClipboardRetentionPolicy, QString> cases[] = {
        {{.maxAge = -1}, u"maxAge"_s},
        {{.maxAge = std::numeric_limits<double>::infinity()}, u"maxAge"_s},
        {{.maxAge = std::nan("")}, u"maxAge"_s},
        {{.maxItemCount = -1, .maxTotalBytes = -1}, u"maxItemCount"_s},
        {{.maxItemCount = 0, .maxTotalBytes = -1}, u"maxTotalBytes"_s},
    };
    for (const auto& [policy, field] : cases) {
        try {
            storage.applyRetention(policy, noon);
            ADD_FAILURE() << "accepted " << field.toStdString();
        } catch (const Error<ClipboardStorageError>& error) {
            EXPECT_EQ(error, Error(ClipboardStorageError::invalidRetentionPolicy, {field}));
        }
    }
    EXPECT_EQ(left(), u"abcpu"_s);
}
