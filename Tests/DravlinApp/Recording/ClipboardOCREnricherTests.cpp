#include "Recording/ClipboardOCREnricher.h"

#include "Database/DatabaseConnection.h"
#include "DravlinApp/Launcher/LauncherTesting.h"
#include "SelfChecks/Clipboard/ClipboardFixtures.h"
#include "Support/Programs.h"

#include <future>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// Each image is a text file with its name, and the recogniser notes what it is given.
class ClipboardOCREnricherTests : public LauncherTesting {
protected:
    QString stateOf(const QString& id) const { return storage->item(id)->enrichmentState; }
    QStringList readPictures()
    {
        const std::lock_guard lock(mutex);
        return pictures;
    }
    bool hasRead(const QStringList& expected)
    {
        return comesTrue([&] { return readPictures().size() >= expected.size(); }) && readPictures() == expected;
    }

    std::mutex mutex;
    QStringList pictures;
    std::promise<void> permission;
    const std::shared_future<void> mayEnd = permission.get_future().share();
    const ClipboardTextRecognizing recognizer = [this](const QByteArray& picture, const std::stop_token& stop) {
        {
            const std::lock_guard lock(mutex);
            pictures.append(QString::fromUtf8(picture));
        }
        while (mayEnd.wait_for(1ms) != std::future_status::ready) {
            if (stop.stop_requested())
                throw std::runtime_error("cancelled");
        }
        return picture.startsWith("blank") ? u" \n"_s : u" text of "_s + QString::fromUtf8(picture) + u'\n';
    };
};

}

TEST_F(ClipboardOCREnricherTests, findsTheWordsOfAScreenshot)
{
    const auto imageOf = [&](const QString& line) { return copy(FixtureCopy::printed(line).content); };
    const QString invoice = imageOf(u"Invoice 4711 from the harbour"_s);
    const QString empty = imageOf({});
    const QString damaged = copyImage("damaged");
    const QString text = copyText(u"no image"_s);
    ClipboardOCREnricher enricher(storage);
    EXPECT_TRUE(enricher.enrichNow(invoice));
    EXPECT_TRUE(enricher.enrichNow(empty));
    for (const QString& id : {damaged, text, u"vanished"_s})
        EXPECT_FALSE(enricher.enrichNow(id));

    EXPECT_EQ(storage->item(invoice)->searchableOCRText, u"Invoice 4711 from the harbour"_s);
    EXPECT_EQ(storage->search({.text = u"harbour"_s}).size(), 1);
    EXPECT_EQ(stateOf(empty), u"ocr_no_text"_s);
    EXPECT_EQ(stateOf(damaged), u"ocr_failed"_s);
    EXPECT_EQ(stateOf(text), u"none"_s);
}

TEST_F(ClipboardOCREnricherTests, readsWhatIsQueuedAndThenTheNewestOfTheOthers)
{
    const QString oldest = copyImage("oldest", 3s);
    copyImage("blank", 2s);
    const QString newest = copyImage("newest", 1s);
    QList<qsizetype> told; // how many were read each time
    const auto tell = [&] {
        const std::lock_guard lock(mutex);
        told.append(pictures.size());
    };
    ClipboardOCREnricher enricher(storage, tell, recognizer);
    enricher.enqueue({copyText(u"text"_s), oldest, oldest});
    ASSERT_TRUE(hasRead({u"oldest"_s}));
    EXPECT_EQ(stateOf(oldest), u"ocr_processing"_s);
    enricher.enqueue({oldest}); // finds it done
    permission.set_value();
    ASSERT_TRUE(hasRead({u"oldest"_s, u"newest"_s, u"blank"_s}));
    EXPECT_EQ(storage->item(newest)->searchableOCRText, u"text of newest"_s);

    const auto tellings = [&] {
        const std::lock_guard lock(mutex);
        return told;
    };
    EXPECT_TRUE(comesTrue([&] { return tellings().size() >= 3; }));
    EXPECT_EQ(tellings(), (QList<qsizetype>{1, 2, 3})) << "the text and the image that was done changed nothing";
}

TEST_F(ClipboardOCREnricherTests, triesAnImageOnceWhereItsTextCannotBeSaved)
{
    for (int age = 0; age < 3; ++age)
        copyImage(QByteArray::number(age), std::chrono::seconds(age));
    DatabaseConnection(storage->paths().database)
        .executeScript("CREATE TRIGGER full BEFORE UPDATE ON clipboard_items"
                       " WHEN NEW.enrichment_state <> 'ocr_processing' BEGIN SELECT RAISE(ABORT, 'full'); END");
    permission.set_value();
    ClipboardOCREnricher enricher(
        storage, [] {}, recognizer);
    enricher.enqueueBackfill();
    EXPECT_TRUE(hasRead({u"0"_s, u"1"_s, u"2"_s}));
}

TEST_F(ClipboardOCREnricherTests, leavesAnImageThatItsEndCutsOffToTheNextStart)
{
    const QString id = copyImage("picture");
    {
        ClipboardOCREnricher enricher(
            storage, [] {}, recognizer);
        enricher.enqueue({id});
        ASSERT_TRUE(hasRead({u"picture"_s}));
    }
    EXPECT_EQ(storage->itemsNeedingOCREnrichment(1).size(), 1);
    permission.set_value();
    ClipboardOCREnricher next(
        storage, [] {}, recognizer);
    next.enqueueBackfill();
    EXPECT_TRUE(comesTrue([&] { return stateOf(id) == "ocr_complete"_L1; }));
}

TEST_F(ClipboardOCREnricherTests, readsAnewWhatEarlierVersionsHaveReadAndKeepsTheirTextUntilThen)
{
    const QString photo = copyImage("blank", 2s);
    const QString damaged = copyImage("damaged", 1s);
    const QString current = copyImage("current");
    for (const QString& id : {photo, damaged})
        storage->updateOCREnrichment(id, ClipboardEnrichmentState::none, u"Ne Ss rhe"_s);
    storage->updateOCREnrichment(current, ClipboardEnrichmentState::ocrComplete, u"as it is"_s);
    const auto read = [&](const QByteArray& picture, const std::stop_token& stop) {
        return picture == "damaged" ? throw std::runtime_error("no engine") : recognizer(picture, stop);
    };
    ClipboardOCREnricher enricher(
        storage, [] {}, read, 1ms);
    ASSERT_TRUE(hasRead({u"blank"_s}));
    EXPECT_EQ(storage->item(photo)->searchableOCRText, u"Ne Ss rhe"_s);
    permission.set_value();
    EXPECT_TRUE(comesTrue([&] { return stateOf(photo) == "ocr_no_text"_L1; }));
    EXPECT_EQ(storage->item(photo)->searchableOCRText, std::nullopt);
    EXPECT_EQ(storage->item(damaged)->searchableOCRText, u"Ne Ss rhe"_s);
    EXPECT_EQ(storage->item(current)->searchableOCRText, u"as it is"_s);
}
