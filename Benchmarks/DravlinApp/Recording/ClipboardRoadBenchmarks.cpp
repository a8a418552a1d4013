#include "Clipboard/ClipboardCapturePipeline.h"
#include "Recording/ClipboardCopyBackCoordinator.h"
#include "Recording/SystemClipboardCapturePolicySource.h"
#include "Recording/SystemPasteboardSources.h"
#include "SlowCalls.h"
#include "Support/ClipboardOwner.h"

#include <QTemporaryDir>

// The clipboard's road with another program at its other end. It needs a desktop; Scripts/desktop starts one.

using namespace Qt::StringLiterals;

namespace {

struct Road {
    const QTemporaryDir folder;
    const std::shared_ptr<ClipboardStorage> storage =
        std::make_shared<ClipboardStorage>(ClipboardStoragePaths(folder.path()));
    const std::shared_ptr<Pasteboard> pasteboard = Pasteboard::general();
    SystemPasteboardPayloadSource payloads{pasteboard};
    SystemClipboardCapturePolicySource policy{pasteboard, std::make_shared<UserDefaultsClipboardExclusionStore>()};
    ClipboardCapturePipeline pipeline{payloads, &policy, {}, {}};

    QStringList store()
    {
        const auto event = pipeline.capture({pasteboard->changeCount(), currentDate()});
        return event ? storage->persist(*event).insertedItemIDs : QStringList();
    }
};

// 4 KiB, different each time
QByteArray nextText()
{
    static int number = 0;
    return (QByteArray::number(++number) + " words that somebody copied ").repeated(150).left(4096);
}

template <typename Measure>
void onRoad(benchmark::State& state, Measure measure)
{
    try {
        Road road;
        measure(road);
    } catch (const Error<DesktopError>& error) {
        state.SkipWithError(error.what());
    }
}

void fromCopyToStoredRow(benchmark::State& state)
{
    onRoad(state, [&](Road& road) {
        for (auto _ : state) {
            std::array<double, 100> times;
            for (double& time : times) {
                const ClipboardOwner program({{"UTF8_STRING", nextText()}});
                const auto start = std::chrono::steady_clock::now();
                if (road.store().size() != 1)
                    return state.SkipWithError("nothing was stored");
                time = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
            }
            std::sort(times.begin(), times.end());
            state.SetIterationTime(times[94]);
        }
    });
}

void policyDecision(benchmark::State& state)
{
    onRoad(state, [&](Road& road) {
        const ClipboardOwner program({{"UTF8_STRING", nextText()}});
        measureSlowCalls(state, [&](int) { return road.policy.decision(road.pasteboard->changeCount()); });
    });
}

void copyBack(benchmark::State& state)
{
    onRoad(state, [&](Road& road) {
        const ClipboardOwner program({{"UTF8_STRING", nextText()}});
        const QString itemID = road.store().value(0);
        const ClipboardCopyBackCoordinator coordinator(road.storage, SystemClipboardCopyBackService(road.pasteboard));
        measureSlowCalls(state, [&](int) { return coordinator.copyBack(itemID, {}); });
    });
}

BENCHMARK(fromCopyToStoredRow)->Name("Clipboard/from copy to stored row")->Iterations(1)->UseManualTime();
BENCHMARK(policyDecision)->Name("Clipboard/policy decision")->Iterations(1)->UseManualTime();
BENCHMARK(copyBack)->Name("Clipboard/copy back")->Iterations(1)->UseManualTime();

}
