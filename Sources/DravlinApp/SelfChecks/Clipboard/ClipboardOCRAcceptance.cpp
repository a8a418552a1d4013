#include "SelfChecks/Modes.h"

#include "Recording/ClipboardOCREnricher.h"
#include "SelfChecks/Clipboard/ClipboardFixtures.h"

using namespace Qt::StringLiterals;

namespace {

enum class ClipboardOCRAcceptanceError { notRecognized, notFound, plainTextMismatch, damageUnnoticed };
using enum ClipboardOCRAcceptanceError;

QString run()
{
    const FixtureHistory history(u"ocr"_s);
    ClipboardOCREnricher enricher(history.storage);
    const QString line = u"Dravlin finds a picture by its words"_s;
    const QString id = history.insert(FixtureCopy::printed(line));
    const double duration = millisecondsOf([&] { require(enricher.enrichNow(id), notRecognized); });

    const auto found = history.storage->search({.text = u"words picture"_s});
    require(found.size() == 1 && found.first().id == id, notFound);
    const ClipboardCopyBackPayload expected{id, ClipboardCopyBackText{line, {}}};
    require(history.storage->plainTextCopyBackPayload(id) == expected, plainTextMismatch);

    const QString damaged = history.insert({{}, ClipboardImageContent{ClipboardImageFormat::png, "no picture"}});
    require(!enricher.enrichNow(damaged) && !history.storage->plainTextCopyBackPayload(damaged), damageUnnoticed);
    return u"recognised text + search by its words + plain text + damaged picture PASS; read in %1 ms."_s.arg(
        threeDecimals(duration));
}

}

const SelfCheckMode clipboardOCRAcceptance{
    "Clipboard OCR smoke"_L1, run, FailureEnding::named, SelfCheckMode::Application::withWindows};
