#include "Actions/Delivery.h"

#include "Base/Reason.h"
#include "Desktop/FocusedText.h"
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
        return u"Copied. Nothing but text can be pasted there."_s;
    if (outcome == Outcome::onlyDesktop)
        return u"Copied. No window is there to paste it into."_s;
    if (outcome == Outcome::notRead)
        return FocusedText::before() == FocusedText::Kind::terminal ? u"Copied. Press Ctrl+Shift+V to paste it."_s
                                                                    : u"Copied. Press Ctrl+V to paste it."_s;
    if (target.isNative)
        return u"Copied. Press Escape, then Ctrl+V to paste it."_s;
    return outcome == Outcome::notTrusted ? failures.notTrusted : failures.notPasted;
}

// Brings what is on the clipboard into the window that the user came from. Another thread presses the keys, and the
// main thread does what the launcher has to do for that, unless the user has gone on to something else.
class Paste : public std::enable_shared_from_this<Paste> {
public:
    Paste(LauncherContext& launcher, const Delivery& delivery, const PasteFailures& failures,
        const std::function<void()>& pasted)
        : m_launcher(launcher), m_model(&launcher.model()), m_errand(launcher.errand()),
          m_target(whereToPaste(launcher).value_or(ApplicationWindow())), m_write(delivery.write), m_failures(failures),
          m_pasted(pasted)
    {
    }

    Outcome pressKeys()
    {
        if (m_errand.isOver() || m_target == ApplicationWindow()) // the launcher would lose the keyboard to no window
            return Outcome::activationFailed;
        const AccessibilityAutoPasteService::FromLauncher steps{.makeWay = [this] { makeWayForQuestion(); },
            .comeBack = [this] { comeBackFromQuestion(); },
            .hide = [this] { hide(); },
            .end = m_errand.end()};
        return AccessibilityAutoPasteService::paste(m_target, steps);
    }

    void end(Outcome outcome) const
    {
        if (outcome == Outcome::success) {
            m_pasted();
            return m_errand.hide();
        }
        if (outcome != Outcome::notRead) // the user is back in their program, and may be writing
            m_errand.comeBack(); // it had hidden for the paste, made way for a question, or lost the keyboard to one
        m_errand.tell(whyNotPasted(m_target, outcome, m_failures));
    }

private:
    void makeWayForQuestion()
    {
        m_changeCount = Pasteboard::general()->changeCount();
        inLauncher([this] {
            makeWay(m_launcher.window());
            m_errand.mention(u"Dravlin asks whether it may press Ctrl+V for you."_s); // GNOME's question names nobody
        });
    }

    void comeBackFromQuestion()
    {
        if (Pasteboard::general()->changeCount() != m_changeCount) // the user may have copied something meanwhile
            m_write();
        inLauncher([this] { m_errand.comeBack(); });
    }

    void hide()
    {
        inLauncher([this] {
            m_errand.hide();
            m_errand = Errand(*m_model); // it wasn't the user who closed it
        });
    }

    void inLauncher(const std::function<void()>& act)
    {
        const auto actNow = [paste = shared_from_this(), act] {
            if (paste->m_model && !paste->m_errand.isOver())
                act();
        };
        QMetaObject::invokeMethod(QCoreApplication::instance(), actNow);
    }

    LauncherContext& m_launcher;
    const QPointer<UnifiedLauncherModel> m_model;
    Errand m_errand;
    const ApplicationWindow m_target; // where there is none, nothing is typed, least of all into the launcher
    const std::function<void()> m_write;
    const PasteFailures m_failures;
    const std::function<void()> m_pasted;
    qint64 m_changeCount = 0; // of the clipboard, with what is to be pasted
};

Delivery generatedText(const ClipboardCopyBackContent& text, const QString& label, CopyAfterwards copy)
{
    return Delivery::of(text, "Could not copy "_L1 + label.toLower() + u'.', copy);
}

}

Delivery Delivery::of(const ClipboardCopyBackContent& content, const QString& notCopied, CopyAfterwards copy,
    const ApplicationWindow& receiver)
{
    if (copy == CopyAfterwards::delivered)
        return {[content, receiver] {
                    SystemClipboardCopyBackService(Pasteboard::general(), receiver).write({{}, content});
                },
            notCopied};
    Delivery delivery{[content, receiver] { UserCopy::replaceForPaste(content, receiver); }, notCopied};
    if (copy == CopyAfterwards::asBefore)
        delivery.notInserted = UserCopy::replaceForGood;
    return delivery;
}

std::optional<ApplicationWindow> whereToPaste(const LauncherContext& launcher)
{
    const auto target = launcher.pasteTarget();
    const QWidget* const ours = isOurs(target) ? QWidget::find(target->id) : nullptr;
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
    Delivery once = delivery; // a second Return must not paste again
    if (!once.resultID)
        once.resultID = launcher.model().selectedResultID();
    const auto paste = std::make_shared<Paste>(launcher, delivery, failures, pasted);
    deliver(
        launcher.errand(), once, [paste] { return paste->pressKeys(); },
        [paste](Outcome outcome) { paste->end(outcome); });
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
