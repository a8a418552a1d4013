#include "Integrations/AccessibilityAutoPasteService.h"

#include "Applications/InstalledApplications.h"
#include "Applications/Launch.h"
#include "Background/Background.h"
#include "Background/Pause.h"
#include "Clipboard/PasteboardPayload.h"
#include "Desktop/FocusedText.h"
#include "Desktop/InsertKey.h"
#include "Desktop/KeyboardPortal.h"
#include "Desktop/SelectedText.h"
#include "Desktop/SyntheticKeys.h"
#include "Integrations/AccessibilityCapabilityService.h"
#include "Pasteboard/Pasteboard.h"
#include "System/CurrentDesktop.h"
#include "System/PlasmaInputMethod.h"
#include "Wayland/WaylandDesktop.h"

#include <QCoreApplication>
#include <QDeadlineTimer>

#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using AccessibilityAutoPasteService::FromLauncher;
using Outcome = AccessibilityAutoPasteService::Outcome;
using SelectionOutcome = AccessibilityAutoPasteService::SelectionOutcome;

namespace {

// Keys need the keyboard alone. What has it in the window, and what is selected there, programs tell a moment later.
enum class Wait { forKeyboard, untilSettled };

// On a Wayland desktop nobody tells for sure, and keys that come too soon are lost.
bool isKnownToHaveKeyboard(const ApplicationWindow& window)
{
    return !isWaylandDesktop() && ApplicationWindows::isActive(window) && ApplicationWindows::isKeyboardHere(window);
}

// A window needs a moment to take the keyboard. Window managers refuse in silence, and then the keys would land in the
// wrong window, so a late one is waited for and a refusal noticed.
bool bringToFront(const ApplicationWindow& window, Wait wait)
{
    constexpr auto settlingTime = 80ms;
    constexpr auto patience = 400ms;
    constexpr auto pause = 10ms;

    const auto before = ApplicationWindows::activeAtOnce();
    ApplicationWindows::activate(window);
    const QDeadlineTimer settled(settlingTime);
    while (!settled.hasExpired() && !(wait == Wait::forKeyboard && isKnownToHaveKeyboard(window)))
        std::this_thread::sleep_for(1ms);
    // Xfce's refuses wherever the keyboard follows the pointer.
    const bool isRefused = before && ApplicationWindows::isActive(*before) && !ApplicationWindows::isActive(window);
    if (isRefused && !window.isNative)
        ApplicationWindows::giveKeyboard(window);
    for (auto waited = settlingTime; !ApplicationWindows::isActive(window); waited += pause) {
        if (waited >= patience)
            return false;
        std::this_thread::sleep_for(pause);
    }
    return true;
}

template <typename Act>
Outcome actIn(
    const std::optional<ApplicationWindow>& target, Act act, Wait wait = Wait::untilSettled,
    const std::function<void()>& makeWay = [] {})
{
    if (!AccessibilityCapabilityService::shared().isTrusted())
        return Outcome::notTrusted;
    try {
        makeWay();
        if (target && !bringToFront(*target, wait))
            return Outcome::activationFailed;
        act();
        return Outcome::success;
    } catch (const AnyError& error) {
        qWarning("Nothing was typed: %s", error.what());
        return Outcome::eventFailed;
    }
}

// Emacs scrolls by Ctrl+V, and Vim marks a block. Both paste text as terminals do.
bool hasOwnControlV(const ApplicationWindow& window)
{
    return window.windowClass == "Emacs"_L1 || window.windowClass == "Gvim"_L1;
}

SyntheticKeys::Receiver receiverIn(const std::optional<ApplicationWindow>& window)
{
    using enum SyntheticKeys::Receiver;
    if (!window)
        return application;
    const auto known = InstalledApplications::find(window->applicationIdentifier);
    return (known && known->isTerminal) || hasOwnControlV(*window) ? terminal : application;
}

bool isTerminal(const ApplicationWindow& window)
{
    return window.isNative ? FocusedText::before() == FocusedText::Kind::terminal
                           : receiverIn(window) == SyntheticKeys::Receiver::terminal;
}

// As do the fields in windows of ours.
bool takesTextAlone(const ApplicationWindow& window)
{
    return window.processID == QCoreApplication::applicationPid() || isTerminal(window);
}

enum class Copied { text, file, other };

Copied whatIsCopied()
{
    using enum ClipboardKnownPasteboardType;
    try {
        const QSet<QString> types = Pasteboard::general()->contents()->itemTypes().value(0);
        const auto isThere = [&](const auto type) { return types.contains(rawValue(type)); };
        if (isThere(fileURL))
            return Copied::file;
        return isThere(utf8PlainText) || isThere(url) ? Copied::text : Copied::other;
    } catch (const Error<DesktopError>&) {
        return Copied::text;
    }
}

// Shift+Insert pastes text everywhere, but many editors then keep what was selected: they drop their selection as
// another program takes the primary one. GNOME's file manager takes files only by Ctrl+V, though these come with text.
SyntheticKeys::Receiver nativeReceiver()
{
    using enum SyntheticKeys::Receiver;
    const FocusedText::Kind before = FocusedText::before();
    if (before != FocusedText::Kind::unknown)
        return before == FocusedText::Kind::editor ? application : terminal;
    const bool isFile = holdsFileList(Pasteboard::general()->typeNames());
    return (isFile && !isDesktop("KDE"_L1)) || InsertKey::isTaken() ? application : terminal;
}

// Nothing of ours had the keyboard since it was called.
SyntheticKeys::Receiver nativeReceiverWithKeyboard()
{
    using enum SyntheticKeys::Receiver;
    return FocusedText::before() == FocusedText::Kind::terminal ? terminalWithKeyboard : application;
}

// What a program reads of another one's copy, nobody tells. Terminals alone never know the keys that are left then.
bool mayHaveReadFromOthers()
{
    const auto source = ApplicationWindows::sourceOfClipboard();
    const bool isOurs = source && source->processID == QCoreApplication::applicationPid();
    return !isOurs && FocusedText::before() != FocusedText::Kind::terminal;
}

// Sway and dwm bring nothing to the front, and programs tell what is selected all the same.
std::optional<ApplicationWindow> withinReach(const std::optional<ApplicationWindow>& target)
{
    const bool isRefused = target && (target->isNative || ApplicationWindows::isKeyboardForNewOnes());
    return isRefused ? std::nullopt : target;
}

// The question had the keyboard, and the launcher needs it for what comes next.
void comeBack(const FromLauncher& launcher, const ApplicationWindow& target)
{
    launcher.comeBack();
    for (QDeadlineTimer patience(1s); ApplicationWindows::isActive(target) && !patience.hasExpired();)
        std::this_thread::sleep_for(10ms);
}

bool mayPressKeys(const std::optional<FromLauncher>& launcher, const ApplicationWindow& target)
{
    std::stop_source end;
    const std::function<void()> giveUp = [&] { end.request_stop(); };
    const std::stop_callback whenQuitting(Background::quitting(), giveUp);
    if (!launcher) {
        const std::jthread patience([&](const std::stop_token& answered) {
            if (pause(1min, answered))
                giveUp();
        });
        return KeyboardPortal::isAllowed(end.get_token());
    }
    const std::stop_callback whenGoneOn(launcher->end, giveUp);
    bool wasAsked = false;
    const auto makeWay = [&] {
        wasAsked = true;
        launcher->makeWay();
    };
    const bool isAllowed = KeyboardPortal::isAllowed(end.get_token(), makeWay);
    if (isAllowed && wasAsked)
        comeBack(*launcher, target);
    return isAllowed;
}

Outcome pasteIntoNativeWindow(const ApplicationWindow& window, const std::optional<FromLauncher>& launcher)
{
    if (!mayPressKeys(launcher, window))
        return Outcome::notTrusted;
    QList<int> keys;
    const auto makeWay = [&] {
        keys = SyntheticKeys::prepareNativePaste(launcher ? nativeReceiver() : nativeReceiverWithKeyboard());
        if (!launcher)
            return;
        SyntheticKeys::waitForReleasedKeys();
        launcher->hide();
    };
    bool wasRead = true;
    // GNOME and Plasma ask their input method about each key, and then hand over the key with what is held by that
    // time. Plasma doesn't tell when the text is read, so there the keys are held for a moment.
    const auto press = [&] {
        const auto reads = [clipboard = Pasteboard::general()] { return clipboard->readCount(); };
        const auto isRead = [&, before = reads()] { return !before || reads() != before; };
        const auto time = reads() || plasmaInputMethod().isEmpty() ? 0ms : 10ms;
        KeyboardPortal::press(keys, [&] {
            std::this_thread::sleep_for(time);
            return isRead();
        });
        if (!InsertKey::isTaken() || mayHaveReadFromOthers())
            return;
        // Not every program knows the keys that are left.
        for (const QDeadlineTimer patience(1s); !isRead() && !patience.hasExpired();)
            std::this_thread::sleep_for(10ms);
        wasRead = isRead();
    };
    const Outcome outcome = actIn(window, press, Wait::untilSettled, makeWay);
    return outcome == Outcome::success && !wasRead ? Outcome::notRead : outcome;
}

// While the launcher still has the keyboard: KDE hands such a selection over only then. Without one, nobody knows
// whether nothing is selected or nothing is told.
SelectionOutcome selectedInNativeWindow(const ApplicationWindow& window)
{
    using enum SelectionOutcome::Kind;
    try {
        const QString text = SelectedText::in(window);
        return text.isEmpty() ? SelectionOutcome{failed, {}} : SelectionOutcome{selected, text};
    } catch (const Error<DesktopError>& error) {
        qWarning("The selected text wasn't read: %s", error.what());
        return {failed, {}};
    }
}

void startEmojiPicker()
{
    for (const InstalledApplication& application : InstalledApplications::all()) {
        if (application.isListed && application.keywords.contains(u"emoji"_s, Qt::CaseInsensitive))
            return Launch::application(application.identifier);
    }
    throw Error(LaunchError::noApplication, {u"emoji"_s});
}

}

Outcome AccessibilityAutoPasteService::paste(
    const std::optional<ApplicationWindow>& target, const std::optional<FromLauncher>& launcher)
{
    if (!launcher)
        FocusedText::remember();
    if (target && takesTextAlone(*target) && whatIsCopied() == Copied::other)
        return Outcome::notText;
    // Plasma's would ask what to call a file with that text.
    if (target && ApplicationWindows::isWallpaper(*target) && whatIsCopied() == Copied::text)
        return Outcome::onlyDesktop;
    if (target && target->isNative)
        return pasteIntoNativeWindow(*target, launcher);
    const auto makeWay = [&] {
        if (!launcher) // the user's own key may have run us: until it is up, all others go to whoever it belongs to
            SyntheticKeys::waitForReleasedKeys();
        else if (ApplicationWindows::isKeyboardForNewOnes())
            launcher->hide();
    };
    // At once, since what the user types on until then comes before the text.
    const auto press = [&] { SyntheticKeys::paste(receiverIn(target ? target : ApplicationWindows::active())); };
    return actIn(target, press, Wait::forKeyboard, makeWay);
}

Outcome AccessibilityAutoPasteService::openCharacterViewer(const std::optional<ApplicationWindow>& target)
{
    return actIn(withinReach(target), startEmojiPicker);
}

SelectionOutcome AccessibilityAutoPasteService::selectedText(const std::optional<ApplicationWindow>& target)
{
    using enum SelectionOutcome::Kind;
    if (target && target->isNative)
        return selectedInNativeWindow(*target);
    std::optional<QString> text;
    const Outcome outcome = actIn(withinReach(target), [&] {
        const auto window = target ? target : ApplicationWindows::active();
        if (window)
            text = SelectedText::in(*window);
    });
    switch (outcome) {
    case Outcome::notTrusted:
        return {notTrusted, {}};
    case Outcome::activationFailed:
        return {activationFailed, {}};
    case Outcome::success:
        if (text)
            return text->isEmpty() ? SelectionOutcome{noSelection, {}} : SelectionOutcome{selected, *text};
        [[fallthrough]];
    case Outcome::eventFailed:
    case Outcome::notText:
    case Outcome::onlyDesktop:
    case Outcome::notRead:
        break;
    }
    return {failed, {}};
}
