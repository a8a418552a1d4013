#include "SelfChecks/Modes.h"

#include "Recording/ClipboardCopyBackCoordinator.h"
#include "SelfChecks/Clipboard/ClipboardFixtures.h"

using namespace Qt::StringLiterals;

namespace {

enum class ClipboardCopyBackAcceptanceError {
    contentMismatch,
    useNotRecorded,
    plainTextMismatch,
    missingItemNotRefused,
    copyBackLatency
};
using enum ClipboardCopyBackAcceptanceError;

QString run()
{
    const FixtureHistory history(u"copy-back"_s);
    const auto pasteboard = newPrivatePasteboard();
    const ClipboardCopyBackCoordinator coordinator(history.storage, SystemClipboardCopyBackService(pasteboard));
    SystemPasteboardPayloadSource payloads(pasteboard);
    ClipboardCapturePipeline pipeline(payloads, nullptr, {}, {});
    const auto isOnClipboard = [&](const FixtureCopy& copy) {
        const auto captured = captureNow(pipeline, *pasteboard);
        return captured && captured->contents == QList{copy.content};
    };

    constexpr auto kinds = allCases<StoredClipboardContentKind>();
    for (const StoredClipboardContentKind kind : kinds) {
        const auto copy = FixtureCopy::ofKind(kind);
        const QString id = history.insert(copy);
        coordinator.copyBack(id, {});
        require(isOnClipboard(copy), contentMismatch, {rawValue(kind)});
        const auto item = history.storage->item(id);
        require(item && item->useCount == 1 && item->lastUsedAt, useNotRecorded);
    }

    const QString words = u"Without its formatting"_s;
    coordinator.copyBackPlainText(history.insert(FixtureCopy::formattedText(words)), {});
    require(isOnClipboard(FixtureCopy::text(words)), plainTextMismatch);

    require(isRefused(CoordinatorError::itemNotFound, [&] { coordinator.copyBack(u"missing"_s, {}); })
            && isOnClipboard(FixtureCopy::text(words)),
        missingItemNotRefused);

    const QString id = history.insert(FixtureCopy::longText(0));
    const auto samples = samplesOf(200, [&] { coordinator.copyBack(id, {}); });
    return u"%1 kinds of content + plain text + recorded use + missing item PASS; 4 KiB copy-back p95 %2 ms."_s
        .arg(kinds.size())
        .arg(p95WithinClipboardBudget(samples, copyBackLatency));
}

}

const SelfCheckMode clipboardCopyBackAcceptance{"Clipboard copy-back smoke"_L1, run};
