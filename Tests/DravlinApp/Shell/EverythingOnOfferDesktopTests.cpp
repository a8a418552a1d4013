#include "Actions/BuiltinCommands.h"
#include "Actions/CommandDispatch.h"
#include "DravlinApp/OtherWindow.h"
#include "DravlinApp/Shell/RunningDravlin.h"
#include "DravlinApp/Viewer.h"
#include "Shell/ApplicationDelegate.h"
#include "Shell/OpenServices.h"

#include <QApplication>
#include <QMenu>
#include <QScreen>
#include <QTabWidget>

namespace {

// What a window has too little room for: itself on the display, or the texts of its labels and buttons in it.
QStringList cutOff(const QWidget& window)
{
    QStringList texts;
    if (window.size().boundedTo(window.screen()->availableSize()) != window.size())
        texts.append(u"the window"_s);
    for (const QWidget* const widget : window.findChildren<QWidget*>()) {
        const QString text = widget->property("text").toString();
        const bool isForScreenReaders = widget->maximumSize().isEmpty();
        if (text.isEmpty() || widget->window() != &window || !widget->isVisible() || isForScreenReaders)
            continue;
        const int height =
            widget->hasHeightForWidth() ? widget->heightForWidth(widget->width()) : widget->minimumSizeHint().height();
        if (widget->height() < height || !widget->parentWidget()->rect().contains(widget->geometry()))
            texts.append(text);
    }
    return texts;
}

// Windows take a moment to find their size and place.
testing::AssertionResult fitsDisplay(const QWidget& window)
{
    if (comesTrue([&] { return cutOff(window).isEmpty(); }))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "it cuts off: " << cutOff(window).join(u" | "_s).toStdString();
}

// All of Dravlin but its main function, so that a test sees what it says and opens. The display is a small one: 640 by
// 400 pixels, each drawn as four.
class EverythingOnOfferDesktopTests : public testing::Test {
protected:
    // What comes of it: the title of the window or the page that opens, or else what the launcher says.
    QString outcomeOf(const std::function<void()>& act)
    {
        launcher.show();
        EXPECT_TRUE(comesTrue([this] { return launcher.window().isActiveWindow(); }));
        EXPECT_TRUE(fitsDisplay(launcher.window()));
        launcher.model().setStatusMessage(std::nullopt); // which may still tell of what came before
        act();
        QString outcome;
        comesTrue([&] {
            const QWidgetList open = toolWindows();
            outcome = open.isEmpty() ? launcher.model().statusMessage().value_or(QString()) : titleOf(*open.first());
            return !outcome.isEmpty() && !outcome.endsWith(u'…'); // it is still at work
        });
        for (const QWidget* const window : toolWindows())
            EXPECT_TRUE(fitsDisplay(*window)) << outcome.toStdString();
        for (QWidget* const window : toolWindows())
            window->close();
        return outcome;
    }

    QWidgetList toolWindows()
    {
        QWidgetList open = QApplication::topLevelWidgets();
        open.removeIf([this](const QWidget* window) {
            return !window->isVisible() || window == &launcher.window() || window == &target;
        });
        return open;
    }
    static QString titleOf(const QWidget& window)
    {
        if (const auto* const pages = window.findChild<QTabWidget*>())
            return pages->tabText(pages->currentIndex());
        return window.accessibleName().isEmpty() ? window.windowTitle() : window.accessibleName();
    }

    const Viewer viewer; // else the machine's own applications would open, and take the keyboard
    OtherWindow target; // of whoever calls the launcher, until a command hides it
    const ApplicationWindow previous = target.opened();
    ApplicationDelegate program{openServices(), ApplicationDelegate::Start::atLogin};
    LauncherPanelController& launcher = program.launcher();
};

}

TEST_F(EverythingOnOfferDesktopTests, commandsDoSomething)
{
    writeFile(QDir::homePath() + "/.config/pulse/client.conf"_L1, "autospawn = no\n"); // no sound server for the volume
    for (const CommandDescriptor& command : BuiltinCommands::prototype()) {
        const QString& id = command.id.rawValue;
        if (id == "launcher.quit"_L1)
            continue; // it would
        SCOPED_TRACE(id.toStdString());
        const QString outcome = outcomeOf([&] { performCommand(launcher, command.id); });
        EXPECT_FALSE(outcome.isEmpty() || outcome == u"This action is not available yet."_s);
    }
}

TEST_F(EverythingOnOfferDesktopTests, hotKeysOpenWhatTheGuideSays)
{
    const std::pair<QString, QString> cases[] = {
        {u"d"_s, u"Dictation"_s},
        {u"w"_s, u"Workflows"_s},
        {u"c"_s, u"AI Chat"_s},
        {u"a"_s, u"Ask AI"_s},
        {u"t"_s, u"Translate"_s},
        {u"s"_s, u"Screen Context"_s},
        {u"e"_s, u"Calendar"_s},
        {u"p"_s, u"Contacts"_s},
        {u"u"_s, u"Dravlin Updates"_s},
        {u"comma"_s, u"General"_s},
        {u"k"_s, u"Shortcuts"_s},
    };
    for (const auto& [key, title] : cases)
        EXPECT_EQ(outcomeOf([&] { press("alt+shift+"_L1 + key); }), title);

    ASSERT_TRUE(comesTrue([this] { return target.isActiveWindow(); }));
    press(u"alt+space"_s);
    EXPECT_TRUE(comesTrue([this] { return launcher.window().isActiveWindow(); }));
    press(u"alt+space"_s);
    EXPECT_TRUE(comesTrue([this] { return launcher.window().isHidden() && target.isActiveWindow(); }));
}

TEST_F(EverythingOnOfferDesktopTests, trayEntriesOpenWhatTheySay)
{
    QWidgetList menus;
    ASSERT_TRUE(comesTrue([&] {
        menus = QApplication::topLevelWidgets();
        menus.removeIf([](const QWidget* window) { return !qobject_cast<const QMenu*>(window); });
        return !menus.isEmpty();
    }));
    QStringList outcomes;
    for (const QWidget* const menu : menus) {
        for (QAction* const entry : menu->actions()) {
            const QString text = entry->text();
            if (!entry->isSeparator() && text != "Open Launcher"_L1 && text != "Quit Dravlin"_L1)
                outcomes.append(text + ": "_L1 + outcomeOf([entry] { entry->trigger(); }));
        }
    }
    const QStringList expected = {u"AI Chat: AI Chat"_s, u"Ask AI…: Ask AI"_s, u"AI Agent Planner: AI Agent Planner"_s,
        u"Translate: Translate"_s, u"Dictation: Dictation"_s, u"Screen Context: Screen Context"_s,
        u"Workflows: Workflows"_s, u"Calendar: Calendar"_s, u"Contacts: Contacts"_s, u"Extensions: Extensions"_s,
        u"Settings…: General"_s, u"Keyboard Shortcuts…: Shortcuts"_s,
        u"Privacy && Permissions…: Privacy && Permissions"_s, u"Updates…: Dravlin Updates"_s,
        u"About Dravlin…: Dravlin — Launch, search, paste."_s, u"Welcome to Dravlin…: Welcome to Dravlin"_s};
    EXPECT_EQ(outcomes, expected);
}
