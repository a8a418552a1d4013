#include "Clipboard/ClipboardCapturePipeline.h"

#include "Support/Testing.h"

#include <functional>
#include <future>
#include <semaphore>
#include <stdexcept>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Pipeline = ClipboardCapturePipeline;
using Status = ClipboardCapturePipelineStatus;

namespace {

struct Payloads : PasteboardPayloadSource {
    std::function<PasteboardPayloadReadOutcome(qint64)> answer;

    PasteboardPayloadReadOutcome readPayload(qint64 expectedChangeCount, const ClipboardCaptureLimits&) override
    {
        return answer(expectedChangeCount);
    }
};

struct Policy : ClipboardCapturePolicySource {
    std::function<ClipboardCapturePolicyDecision()> answer;

    ClipboardCapturePolicyDecision decision(qint64) override { return answer(); }
};

PasteboardPayloadRead textRead(qint64 changeCount)
{
    return {changeCount, {{0, {{ClipboardKnownPasteboardType::utf8PlainText, "text"}}}}, 4, 2, 1};
}

std::shared_ptr<Pipeline::Snapshots> snapshots(const QList<qint64>& changeCounts)
{
    auto stream = std::make_shared<Pipeline::Snapshots>(8);
    for (const qint64 changeCount : changeCounts)
        stream->send({changeCount, {}});
    return stream;
}

}

TEST(ClipboardCapturePipelineTests, countsWhatBecomesOfEachChange)
{
    const ClipboardSourceApplication editor(u"org.example.Editor"_s, u"Editor"_s);
    const auto allow = [&] { return ClipboardCaptureAllowed{editor}; };
    const auto fail = []() -> PasteboardMovedOn { throw std::runtime_error("no answer"); };
    const auto moveOn = [](auto...) { return PasteboardMovedOn{8}; };
    const auto readNothing = [](qint64 count) { return PasteboardPayloadRead{count, {{0, {}}}, 9, 3, 0}; };
    const auto mustNotRead = [](qint64) {
        ADD_FAILURE() << "read without leave";
        return PasteboardMovedOn{};
    };
    const struct {
        std::function<ClipboardCapturePolicyDecision()> policy;
        std::function<PasteboardPayloadReadOutcome(qint64)> payload;
        Status status;
    } cases[] = {
        {allow, textRead,
            {.emittedCaptureCount = 1, .skippedRepresentationCount = 2, .skippedItemCount = 1, .acceptedByteCount = 4}},
        {{}, textRead,
            {.emittedCaptureCount = 1, .skippedRepresentationCount = 2, .skippedItemCount = 1, .acceptedByteCount = 4}},
        {[] { return ClipboardCaptureIgnored{ClipboardCaptureIgnoreReason::concealedContent}; }, mustNotRead,
            {.policyIgnoredCount = 1}},
        {moveOn, mustNotRead, {.staleReadCount = 1}},
        {fail, mustNotRead, {.policyReadFailureCount = 1}},
        {allow, moveOn, {.staleReadCount = 1}},
        {allow, [&](qint64) { return fail(); }, {.sourceReadFailureCount = 1}},
        {allow, readNothing, {.emptyCaptureCount = 1, .skippedRepresentationCount = 3, .acceptedByteCount = 9}},
    };
    for (const auto& [policyAnswer, payloadAnswer, expected] : cases) {
        const auto index = &policyAnswer - &cases[0].policy;
        Payloads source;
        source.answer = payloadAnswer;
        Policy policy;
        policy.answer = policyAnswer;
        Pipeline pipeline(source, policyAnswer ? &policy : nullptr, {}, {});
        const auto event = pipeline.capture({7, Date(5s)});
        Status status = expected;
        status.requestedSnapshotCount = 1;
        EXPECT_TRUE(pipeline.status() == status) << index;
        ASSERT_EQ(event.has_value(), expected.emittedCaptureCount == 1) << index;
        if (event) {
            const ClipboardCaptureEvent wanted{7, Date(5s), policyAnswer ? std::optional(editor) : std::nullopt,
                {ClipboardTextContent{u"text"_s, {}}}, 4};
            EXPECT_TRUE(*event == wanted) << index;
            EXPECT_TRUE(pipeline.captures()->next({}) == wanted) << index;
        }
    }
}

TEST(ClipboardCapturePipelineTests, keepsTheNewestForASlowReader)
{
    Payloads source;
    source.answer = textRead;
    Pipeline pipeline(source, nullptr, {}, {.outputBufferCapacity = 1});
    for (const qint64 changeCount : {1, 2, 3})
        EXPECT_TRUE(pipeline.capture({changeCount, {}}));
    pipeline.finish();
    EXPECT_TRUE(pipeline.capture({4, {}})) << "still answers whoever asks";
    EXPECT_EQ(pipeline.status().emittedCaptureCount, 3);
    EXPECT_EQ(pipeline.status().droppedCaptureCount, 2);
    EXPECT_EQ(pipeline.captures()->next({})->changeCount, 3);
    EXPECT_FALSE(pipeline.captures()->next({}));
}

TEST(ClipboardCapturePipelineTests, startsAgainWithOtherSnapshots)
{
    Payloads source;
    source.answer = textRead;
    Pipeline pipeline(source, nullptr, {}, {.outputBufferCapacity = 8});
    pipeline.start(snapshots({1, 2}));
    pipeline.start(snapshots({3}));
    EXPECT_EQ(pipeline.captures()->next({})->changeCount, 1);
    EXPECT_EQ(pipeline.captures()->next({})->changeCount, 2);
    EXPECT_TRUE(pipeline.status().isRunning);
    pipeline.stop();
    EXPECT_FALSE(pipeline.status().isRunning);
    pipeline.start(snapshots({4}));
    EXPECT_EQ(pipeline.captures()->next({})->changeCount, 4);
}

TEST(ClipboardCapturePipelineTests, stopsWhileItsSourceHangs)
{
    std::promise<void> end;
    std::binary_semaphore hasAsked(0);
    std::atomic<bool> isHungUp = false;
    Payloads source;
    source.answer = [&, ended = end.get_future().share()](qint64 changeCount) {
        hasAsked.release();
        isHungUp = ended.wait_for(10s) == std::future_status::timeout;
        return textRead(changeCount);
    };
    Pipeline pipeline(source, nullptr, {}, {.outputBufferCapacity = 8});
    pipeline.start(snapshots({1, 2}));
    hasAsked.acquire();
    pipeline.stop();
    pipeline.start(snapshots({3}));
    end.set_value();
    EXPECT_EQ(pipeline.captures()->next({})->changeCount, 1) << "what was under way";
    EXPECT_EQ(pipeline.captures()->next({})->changeCount, 3);
    EXPECT_FALSE(isHungUp);
}

TEST(ClipboardCapturePipelineTests, waitsForABusyProgramUntilItIsStopped)
{
    std::counting_semaphore isAsked(0);
    std::atomic<bool> isBusy = true;
    Payloads source;
    source.answer = textRead;
    Policy policy;
    policy.answer = [&]() -> ClipboardCapturePolicyDecision {
        isAsked.release();
        return isBusy ? ClipboardCapturePolicyDecision(PasteboardNotReady()) : ClipboardCaptureAllowed();
    };
    Pipeline pipeline(source, &policy, {}, {});
    pipeline.start(snapshots({1}));
    isAsked.acquire();
    isBusy = false;
    EXPECT_EQ(pipeline.captures()->next({})->changeCount, 1);

    isBusy = true;
    pipeline.stop();
    pipeline.start(snapshots({2}));
} // ends, though the program is never ready

TEST(ClipboardCapturePipelineTests, refusesAbsurdSizes)
{
    Payloads source;
    for (const qint64 capacity : {1, 8})
        EXPECT_NO_THROW(Pipeline(source, nullptr, {}, {capacity}));
    for (const qint64 capacity : {0, 9})
        EXPECT_THROW(Pipeline(source, nullptr, {}, {capacity}), std::invalid_argument);
    EXPECT_THROW(Pipeline(source, nullptr, {.maxItemCount = 0}, {}), std::invalid_argument);
}
