#include "Shell/ApplicationDelegate.h"

#include "Actions/CommandDispatch.h"
#include "Background/Pause.h"
#include "Base/Files.h"
#include "Commands/DravlinShortcutCatalog.h"
#include "Desktop/GnomeShortcuts.h"
#include "Desktop/LauncherKey.h"
#include "Desktop/Notification.h"
#include "Desktop/Tray.h"
#include "Documents/ProductivityStore.h"
#include "Documents/WindowLayoutStore.h"
#include "Documents/WorkflowStore.h"
#include "Documents/WorkspaceStore.h"
#include "FileSearch/FileSearchProvider.h"
#include "Integrations/LaunchAtLoginService.h"
#include "Launcher/PreferenceChanges.h"
#include "Look/Repeats.h"
#include "Look/Windows.h"
#include "Queries/LauncherSources.h"
#include "Recording/ClipboardHistory.h"
#include "Settings/FirstRunExperienceStore.h"
#include "Shell/StartOrLog.h"
#include "Shell/Welcome.h"
#include "System/CurrentDesktop.h"
#include "System/OwnOfDesktop.h"
#include "Wayland/WaylandDesktop.h"

using namespace Qt::StringLiterals;

namespace {

const QString launcherShortcut = u"global.launcher"_s;

}

ApplicationDelegate::ApplicationDelegate(const LauncherServices& services, Start start) : m_launcher(services)
{
    whenTrayChanges(m_launcher, [this] { m_statusMenu.emplace(m_launcher); });
    if (const auto history = m_launcher.services().storage)
        keepClipboardHistory(history);
    else
        awaitClipboardHistory();
    QObject::connect(m_launcher.services().fileSearchProvider.get(), &FileSearchProvider::indexChanged, &m_launcher,
        [this] { listAnew(fileQuery); });
    QObject::connect(&m_launcher, &LauncherPanelController::shown, &m_launcher, [this] {
        listNewsOf(m_launcher.services().productivityStore, {quicklinkQuery, snippetQuery});
        listNewsOf(m_launcher.services().workspaceStore, {noteQuery});
        listNewsOf(m_launcher.services().windowLayoutStore, {windowLayoutQuery});
        listNewsOf(m_launcher.services().workflowStore, {commandQuery});
    });
    if (isWaylandDesktop())
        m_focusedText.emplace();
    m_hotKeys = startOrLog("There are no global hot keys", [] { return std::make_unique<GlobalHotKeys>(); });
    LaunchAtLoginService::shared().bootstrapDefaultRegistrationIfNeeded();
    if (m_hotKeys)
        tellOfHotKeys(registerHotKeys(start), start);
    else
        welcome(start);
}

void ApplicationDelegate::startAgain()
{
    if (m_altKey.hasStarted())
        return;
    m_launcher.answer(LauncherCall::start); // first: GNOME 43 needs seconds after a login to say that it has no keys
    if (isWaylandDesktop() && !m_shortcutPortal && !ShortcutPortal::wereAllowed().has_value())
        askDesktopForHotKeys();
}

// Another program may have kept it to itself, or the user mends what was wrong.
void ApplicationDelegate::awaitClipboardHistory()
{
    const auto open = [](std::stop_token stop) {
        while (pause(std::chrono::seconds(5), stop)) {
            try {
                return openClipboardHistory();
            } catch (const std::exception&) {
                // The log has it since the start.
            }
        }
        return std::shared_ptr<ClipboardStorage>();
    };
    const auto adopt = [this](std::future<std::shared_ptr<ClipboardStorage>> history) {
        LauncherServices services = m_launcher.services();
        services.storage = history.get();
        m_launcher.model().setServices(services);
        keepClipboardHistory(services.storage);
        listAnew(clipboardQuery);
    };
    m_openingOfHistory = Background::run(&m_launcher, Background::Kind::longWait, open, adopt);
}

void ApplicationDelegate::keepClipboardHistory(const std::shared_ptr<ClipboardStorage>& history)
{
    const auto listCopies = [this] { QMetaObject::invokeMethod(&m_launcher, [this] { listAnew(clipboardQuery); }); };
    m_enricher = std::make_unique<ClipboardOCREnricher>(history, listCopies);
    m_enricher->enqueueBackfill();
    const auto recorded = [this, listCopies](const ClipboardPersistResult& result) {
        m_enricher->enqueue(result.insertedItemIDs + result.deduplicatedItemIDs);
        listCopies();
    };
    m_recorder = startOrLog("New copies are not recorded", [&] {
        return std::make_unique<ClipboardRecorder>(
            history, Pasteboard::general(), ClipboardRecorderConfiguration{.recorded = recorded});
    });
    const auto writeTermsAsTyped = [history](std::stop_token) {
        constexpr std::chrono::milliseconds rest(20); // in which new copies get their turn
        while (history->writeNextTermsAsTyped() && pause(rest, Background::quitting())) { }
    };
    Background::run(&m_launcher, Background::Kind::longWait, writeTermsAsTyped).letFinish();
}

// Whoever copies and opens the launcher at once is quicker than the recorder, and Return would paste the copy before.
// Likewise with a file that has just been saved.
void ApplicationDelegate::listAnew(LauncherSource source)
{
    if (m_launcher.window().isVisible())
        m_launcher.model().askAgain(source);
}

// A sync may have brought them from the user's other computer.
void ApplicationDelegate::listNewsOf(const auto& store, const QList<LauncherSource>& sources)
{
    if (!store)
        return;
    const auto take = [store](std::stop_token) { return store->takeNews(); };
    const auto list = [this, sources](std::future<bool> hasNews) {
        try {
            if (hasNews.get())
                std::ranges::for_each(sources, std::bind_front(&ApplicationDelegate::listAnew, this));
            followStoredPreferences(m_launcher.model()); // which lie beside the notes
        } catch (const std::exception& error) { // the records stay as they were
            qCWarning(lifecycle, "What others have written can't be read: %s", error.what());
        }
    };
    Background::run(&m_launcher, Background::Kind::longWait, take, list).letFinish();
}

QStringList ApplicationDelegate::registerHotKeys(Start start)
{
    QObject::connect(&LauncherKey::shared(), &LauncherKey::perhapsFree, &m_launcher, [this] {
        m_hotKeys->tryRefusedAgain();
        if (!isWaylandDesktop() || ShortcutPortal::answer() == ShortcutPortal::Answer::asked)
            return;
        m_shortcutPortal.reset(); // the old session ends first, since both have one name
        askDesktopForHotKeys(); // whatever the user has said before, they want it now
    });
    QObject::connect(
        &m_launcher, &LauncherPanelController::shown, &m_launcher,
        [this] {
            m_hotKeys->tryRefusedAgain();
            if (!m_shortcutPortal)
                return;
            m_shortcutPortal->tryAgainFor(launcherShortcut, desktopWindow(m_launcher.window()));
            if (ShortcutPortal::answer() != ShortcutPortal::Answer::asked)
                return;
            makeWay(m_launcher.window());
            m_launcher.model().setStatusMessage(
                u"Your desktop asks about Dravlin's keys. Press Escape to see its question."_s);
        },
        Qt::QueuedConnection);
    const auto actionOf = [this](const DravlinShortcutDescriptor& shortcut) -> std::function<void()> {
        if (shortcut.id == launcherShortcut)
            return [this] { m_launcher.toggle(); };
        return [this, command = shortcut.command] {
            allowRepeats(); // of the key before this one
            performCommand(m_launcher, command);
        };
    };
    QStringList refusals;
    for (const auto& shortcut : DravlinShortcutCatalog::descriptors(DravlinShortcutDescriptor::Scope::global)) {
        m_shortcuts.append({shortcut.id, shortcut.title, shortcut.keys, actionOf(shortcut)});
        try {
            m_hotKeys->add(shortcut.keys, m_shortcuts.last().pressed);
        } catch (const Error<HotKeyError>& error) {
            qCWarning(lifecycle, "%s", error.what());
            if (shortcut.id != launcherShortcut) // else LauncherKey tells it
                refusals.append(QString::fromUtf8(error.what()));
        }
    }
    // KDE gives them without a question, which nobody would expect at login.
    if (isWaylandDesktop() && (start == Start::byUser || isDesktop("KDE"_L1) || ShortcutPortal::wereAllowed() == true))
        askDesktopForHotKeys();
    return refusals;
}

void ApplicationDelegate::askDesktopForHotKeys()
{
    const QWidget& launcher = m_launcher.window(); // it isn't active yet when it has just been called
    const auto asking =
        launcher.isVisible() ? std::optional(desktopWindow(launcher)) : ApplicationWindows::activeAtOnce();
    // The X server would go on giving them to us.
    const auto leave = [this](const QSet<QString>& keys) {
        if (m_hotKeys)
            m_hotKeys->leaveToOthers(keys);
    };
    m_shortcutPortal = std::make_unique<ShortcutPortal>(m_shortcuts, asking, leave);
}

void ApplicationDelegate::tellOfHotKeys(const QStringList& refusals, Start start)
{
    // Once on each desktop: whoever leaves Alt+Space to it needs no reminder at each start.
    const QString noted =
        isWaylandDesktop() ? u"productExperience.hotKeyLimitsVersion"_s : u"productExperience.hotKeyHolderVersion"_s;
    const FirstRunExperienceStore limits(UserFolders::dravlin, ownOfDesktop(UserFolders::dravlin, noted));
    const bool isWelcomeDue = start == Start::byUser && FirstRunExperienceStore().shouldPresent();
    const auto notify = [report = refusals, limits, isWelcomeDue, start](std::stop_token) mutable {
        if (isDesktop("GNOME"_L1))
            GnomeShortcuts::renewCommand(); // a former Dravlin made a slower one
        // The desktop may ask the user whether Dravlin gets the keys, and the welcome would cover that question.
        constexpr std::chrono::hours patience{24};
        const QString hindrance = limits.shouldPresent() ? LauncherKey::hindrance(patience) : QString();
        const bool isReminder = !hindrance.isEmpty() && !isWelcomeDue; // which tells it itself
        if (isReminder)
            report.prepend(LauncherKey::canBeTaken() // GNOME shows no more than the first 45 letters at once
                    ? u"Choose “Use Alt+Space” in Dravlin's settings, under Shortcuts: the key then opens the Launcher."_s
                    : hindrance);
        const QString message = report.join(u' ');
        // KDE shows it once its panel is there, seconds after the login. Nobody waits for it then.
        const std::chrono::seconds timeToShow(start == Start::atLogin ? 60 : 1);
        const bool isTold = message.isEmpty() || Notification::show(message, timeToShow);
        return std::pair(isTold ? QString() : message, isReminder);
    };
    const auto goOn = [this, start, limits](std::future<std::pair<QString, bool>> outcome) {
        const auto [untold, isReminder] = outcome.get();
        const bool isTold = untold.isEmpty() || tellInLauncher(untold, start);
        try {
            if (isTold && isReminder)
                limits.markCompleted();
        } catch (const Error<FileError>& error) {
            qCWarning(lifecycle, "The next start will tell about global shortcuts again: %s", error.what());
        }
        welcome(start);
    };
    Background::run(&m_launcher, Background::Kind::longWait, notify, goOn).letFinish();
}

bool ApplicationDelegate::tellInLauncher(const QString& message, Start start)
{
    if (start == Start::atLogin)
        return false;
    if (FirstRunExperienceStore().shouldPresent())
        m_launcher.errand().mention(message); // the welcome passes it on
    else
        m_launcher.errand().tell(message);
    return true;
}

void ApplicationDelegate::welcome(Start start)
{
    if (start == Start::byUser)
        welcomeNewUser(m_launcher);
}
