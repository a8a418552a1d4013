#include "Recording/ClipboardRecorder.h"

#include "Base/Files.h"
#include "DravlinApp/Launcher/LauncherTesting.h"
#include "Support/Programs.h"

#include <atomic>
#include <future>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

// Knows when a recorder has taken a copy: it reads the contents, and then makes sure that nothing changed meanwhile.
class WatchedPasteboard final : public Pasteboard {
public:
    void copy(const QByteArray& text)
    {
        m_isTaken = false;
        write({{u"public.utf8-plain-text"_s, text}});
        ASSERT_TRUE(comesTrue([&] { return m_isTaken.load(); }));
    }

    qint64 changeCount() override
    {
        const qint64 count = m_real->changeCount();
        if (std::exchange(hasThreadRead, false))
            m_isTaken = true;
        return count;
    }
    QSet<QString> typeNames(const PasteboardPatience&) override { return m_real->typeNames(); }
    std::unique_ptr<PasteboardContents> contents(const PasteboardPatience&) override
    {
        hasThreadRead = true;
        return m_real->contents();
    }
    void write(const QList<PasteboardRepresentation>& representations) override { m_real->write(representations); }
    void waitUntilReplaced() override { }

private:
    static inline thread_local bool hasThreadRead = false;

    const std::shared_ptr<Pasteboard> m_real = named(u"watched"_s);
    std::atomic<bool> m_isTaken = false;
};

// No save gets on until the lock is let go.
class ClipboardRecorderTests : public LauncherTesting {
protected:
    Descriptor lock = Files::lockFolder(storage->paths().root);
    const std::shared_ptr<WatchedPasteboard> pasteboard = std::make_shared<WatchedPasteboard>();
    std::atomic<int> toldCount = 0;
    std::unique_ptr<ClipboardRecorder> recorder = std::make_unique<ClipboardRecorder>(storage, pasteboard,
        ClipboardRecorderConfiguration{.monitor = {.pollInterval = ClipboardMonitorConfiguration::minimumPollInterval},
            .sourceApplication = ClipboardSourceApplication(),
            .recorded = [this](const auto&) { ++toldCount; }});
};

}

TEST_F(ClipboardRecorderTests, keepsWhatIsCopiedDuringASlowSave)
{
    for (int number = 0; number < 8; ++number)
        pasteboard->copy(QByteArray::number(number));
    lock = Descriptor();
    EXPECT_TRUE(comesTrue([&] { return toldCount == 8; }));
    EXPECT_EQ(storage->search({}).size(), 8);
}

TEST_F(ClipboardRecorderTests, putsTheNewestFirstThoughTheClockWasTurnedBack)
{
    lock = Descriptor();
    copyText(u"from tomorrow"_s, -24h);
    copyText(u"copied again"_s, -23h);
    for (const QByteArray text : {"new", "newer", "copied again"})
        pasteboard->copy(text);
    ASSERT_TRUE(comesTrue([&] { return toldCount == 3; }));
    QStringList texts;
    for (const StoredClipboardItem& item : storage->search({}))
        texts.append(item.normalizedText.value());
    EXPECT_EQ(texts, QStringList({u"copied again"_s, u"newer"_s, u"new"_s, u"from tomorrow"_s}));
}

TEST_F(ClipboardRecorderTests, endsThoughASaveDoesNot)
{
    pasteboard->copy("held up");
    pasteboard->copy("behind it"); // now the first is on its way for certain
    const auto ending = std::async(std::launch::async, [&] { recorder.reset(); });
    EXPECT_EQ(ending.wait_for(20s), std::future_status::ready);

    lock = Descriptor();
    EXPECT_TRUE(comesTrue([&] { return storage.use_count() == 1; }));
    EXPECT_EQ(storage->search({}).size(), 1) << "the save needs nothing of the recorder";
    EXPECT_EQ(toldCount, 0) << "whoever listened may be gone too";
}
