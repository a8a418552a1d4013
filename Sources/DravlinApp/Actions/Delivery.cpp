#include "Actions/Delivery.h"

#include "Desktop/DesktopWords.h"
#include "Integrations/AccessibilityAutoPasteService.h"
#include "Integrations/SystemClipboardCopyBackService.h"

using namespace Qt::StringLiterals;
using Outcome = AccessibilityAutoPasteService::Outcome;

namespace {

// The clipboard comes first. Whatever fails then, the user can still paste by hand.
void deliver(UnifiedLauncherModel& model, const Delivery& delivery, const std::optional<ApplicationWindow>& target,
    const std::function<void(Outcome)>& done)
{
    if (delivery.resultID) {
        if (model.processingResultID())
            return;
        model.setProcessingResultID(delivery.resultID);
        model.setStatusMessage({});
    }
    const auto work = [write = delivery.write, target](std::stop_token) {
        write();
        return target ? AccessibilityAutoPasteService::paste(target) : Outcome::success;
    };
    const auto report = [&model, delivery, done](std::future<Outcome> outcome) {
        if (delivery.resultID)
            model.setProcessingResultID({});
        try {
            done(outcome.get());
        } catch (const std::exception& error) {
            qWarning("Nothing was copied: %s", error.what());
            model.setStatusMessage(delivery.notCopied);
        }
    };
    Background::run(&model, Background::Kind::longWait, work, report).letFinish();
}

QString whyNotPasted(const ApplicationWindow& target, Outcome outcome, const PasteFailures& failures)
{
    if (target.isNative)
        return u"Copied. Press Escape, then Ctrl+V to paste it."_s;
    return outcome == Outcome::notTrusted ? failures.notTrusted : failures.notPasted;
}

Delivery generatedText(const QString& text, const QString& label)
{
    return Delivery::of(ClipboardCopyBackText{text, {}}, "Could not copy "_L1 + label.toLower() + u'.');
}

}

Delivery Delivery::of(const ClipboardCopyBackContent& content, const QString& notCopied)
{
    return {[content] { SystemClipboardCopyBackService(Pasteboard::general()).write({{}, content}); }, notCopied};
}

void copyToClipboard(LauncherContext& launcher, const Delivery& delivery, const std::function<void()>& copied)
{
    deliver(launcher.model(), delivery, std::nullopt, [copied](Outcome) { copied(); });
}

void pasteIntoPreviousWindow(LauncherContext& launcher, const Delivery& delivery, const PasteFailures& failures,
    const std::function<void()>& pasted)
{
    // Where there is no window to paste into, nothing is typed, least of all into our own.
    const ApplicationWindow target = launcher.previousWindow().value_or(ApplicationWindow());
    Delivery once = delivery; // a second Return must not paste again
    if (!once.resultID)
        once.resultID = launcher.model().selectedResultID();
    deliver(launcher.model(), once, target, [&launcher, target, failures, pasted](Outcome outcome) {
        if (outcome != Outcome::success)
            return launcher.model().setStatusMessage(whyNotPasted(target, outcome, failures));
        pasted();
        launcher.hide();
    });
}

void copyGeneratedText(LauncherContext& launcher, const QString& text, const QString& label)
{
    copyToClipboard(launcher, generatedText(text, label),
        [&launcher, label] { launcher.model().setStatusMessage(label + " copied"_L1); });
}

void pasteGeneratedText(LauncherContext& launcher, const QString& text, const QString& label)
{
    pasteIntoPreviousWindow(launcher, generatedText(text, label),
        {.notTrusted = label + desktopWords(u" copied. Allow Accessibility for instant insert, or paste manually."_s),
            .notPasted = label + " copied, but instant insert could not complete."_L1});
}
