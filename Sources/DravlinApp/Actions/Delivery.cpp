#include "Actions/Delivery.h"

#include "Base/Reason.h"
#include "Integrations/AccessibilityAutoPasteService.h"
#include "Look/TakesText.h"
#include "Look/Windows.h"
#include "Recording/SystemClipboardCopyBackService.h"
#include "Recording/UserCopy.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;
using Outcome = AccessibilityAutoPasteService::Outcome;

namespace {

// The clipboard comes first. Whatever fails then, the user can still paste by hand.
void deliver(const Errand& errand, const Delivery& delivery, const std::function<Outcome()>& paste,
    const std::function<void(Outcome)>& done)
{
    UnifiedLauncherModel& model = errand.model();
    if (delivery.resultID) {
        if (model.processingResultID())
            return;
        model.setProcessingResultID(delivery.resultID);
        model.setStatusMessage({});
    }
    const auto work = [delivery, paste](std::stop_token) {
        delivery.write();
        const Outcome outcome = paste();
        if (outcome != Outcome::success)
            delivery.notInserted();
        return outcome;
    };
    const auto report = [errand, delivery, done](std::future<Outcome> outcome) {
        if (delivery.resultID)
            errand.model().setProcessingResultID({});
        try {
            done(outcome.get());
        } catch (const std::exception& error) {
            qWarning("Nothing was copied: %s", error.what());
            errand.tell(withReason(delivery.notCopied, error));
        }
    };
    Background::run(&model, Background::Kind::longWait, work, report).letFinish();
}

QString whyNotPasted(const ApplicationWindow& target, Outcome outcome, const PasteFailures& failures)
{
    if (outcome == Outcome::notText)
        return u"Copied. A terminal takes nothing but text."_s;
    if (target.isNative)
        return u"Copied. Press Escape, then Ctrl+V to paste it."_s;
    return outcome == Outcome::notTrusted ? failures.notTrusted : failures.notPasted;
}

Delivery generatedText(const ClipboardCopyBackContent& text, const QString& label, CopyAfterwards copy)
{
    return Delivery::of(text, "Could not copy "_L1 + label.toLower() + u'.', copy);
}

}

Delivery Delivery::of(const ClipboardCopyBackContent& content, const QString& notCopied, CopyAfterwards copy)
{
    if (copy == CopyAfterwards::delivered)
        return {[content] { SystemClipboardCopyBackService(Pasteboard::general()).write({{}, content}); }, notCopied};
    Delivery delivery{[content] { UserCopy::replaceForPaste(content); }, notCopied};
    if (copy == CopyAfterwards::asBefore)
        delivery.notInserted = UserCopy::replaceForGood;
    return delivery;
}

std::optional<ApplicationWindow> whereToPaste(const LauncherContext& launcher)
{
    const auto target = launcher.pasteTarget();
    const QWidget* const ours = target && isOurs(target) ? QWidget::find(target->id) : nullptr;
    const bool isForReading = ours && !(ours->focusWidget() && takesText(*ours->focusWidget()));
    return isForReading ? launcher.previousWindow() : target;
}

void copyToClipboard(const Errand& errand, const Delivery& delivery, const std::function<void()>& copied)
{
    const auto pasteNothing = [] { return Outcome::success; };
    deliver(errand, delivery, pasteNothing, [copied](Outcome) { copied(); });
}

void copyAndReturn(LauncherContext& launcher, const Delivery& delivery, const QString& copied)
{
    const Errand errand = launcher.errand();
    copyToClipboard(errand, delivery, [errand, copied] {
        errand.mention(copied);
        errand.goBack();
    });
}

void pasteIntoPreviousWindow(LauncherContext& launcher, const Delivery& delivery, const PasteFailures& failures,
    const std::function<void()>& pasted)
{
    // Where there is no window to paste into, nothing is typed, least of all into the launcher.
    const ApplicationWindow target = whereToPaste(launcher).value_or(ApplicationWindow());
    Delivery once = delivery; // a second Return must not paste again
    if (!once.resultID)
        once.resultID = launcher.model().selectedResultID();
    const auto errand = std::make_shared<Errand>(launcher.errand());
    const auto act = [errand, model = QPointer(&launcher.model())](const std::function<void()>& change) {
        const auto actNow = [errand, model, change] {
            if (model && !errand->isOver())
                change();
        };
        QMetaObject::invokeMethod(QCoreApplication::instance(), actNow);
    };
    const auto hide = [errand] {
        errand->hide();
        *errand = Errand(errand->model()); // it wasn't the user who closed it
    };
    const auto paste = [&launcher, target, act, hide, errand, write = delivery.write, copied = qint64(0)]() mutable {
        if (errand->isOver())
            return Outcome::activationFailed;
        const AccessibilityAutoPasteService::FromLauncher steps{
            .makeWay =
                [&] {
                    copied = Pasteboard::general()->changeCount();
                    act([&launcher] { makeWay(launcher.window()); });
                },
            .comeBack =
                [&] {
                    if (Pasteboard::general()->changeCount() != copied) // the user may have copied something meanwhile
                        write();
                    act([errand] { errand->comeBack(); });
                },
            .hide = [&] { act(hide); },
            .end = errand->end()};
        return AccessibilityAutoPasteService::paste(target, steps);
    };
    deliver(*errand, once, paste, [target, failures, pasted, errand](Outcome outcome) {
        if (outcome == Outcome::success) {
            pasted();
            return errand->hide();
        }
        if (target.isNative)
            errand->comeBack(); // it had hidden for the paste, or made way for a question
        errand->tell(whyNotPasted(target, outcome, failures));
    });
}

void copyGeneratedText(LauncherContext& launcher, const ClipboardCopyBackContent& text, const QString& label)
{
    const Errand errand = launcher.errand();
    copyToClipboard(errand, generatedText(text, label, CopyAfterwards::delivered),
        [errand, label] { errand.mention(label + " copied"_L1); });
}

void pasteGeneratedText(
    LauncherContext& launcher, const ClipboardCopyBackContent& text, const QString& label, CopyAfterwards copy)
{
    pasteIntoPreviousWindow(launcher, generatedText(text, label, copy),
        {.notTrusted =
                label + u" copied. Instant insert needs an X server with the XTEST extension and a window manager."_s,
            .notPasted = label + " copied, but instant insert could not complete."_L1});
}
