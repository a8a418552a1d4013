#include "DravlinApp/Panel/LauncherOverEditor.h"

#include "Look/Form.h"
#include "Look/Windows.h"
#include "Support/Programs.h"
#include "X11/Connection.h"

#include <QApplication>
#include <QLineEdit>

using namespace Qt::StringLiterals;

// The other program is this one, started again.
TEST(OtherProgramOfDesktopTests, DISABLED_run)
{
    QLineEdit field;
    const auto showText = [&field](const QString& text) { field.setWindowTitle(u'[' + text + u']'); };
    QObject::connect(&field, &QLineEdit::textChanged, showText);
    showText({});
    field.show();
    QApplication::exec();
}

LauncherOverEditor::~LauncherOverEditor()
{
    m_editor.kill();
    m_editor.waitForFinished();
}

void LauncherOverEditor::startEditor(QProcess& editor)
{
    editor.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    editor.start(QCoreApplication::applicationFilePath(),
        {u"--gtest_also_run_disabled_tests"_s, u"--gtest_filter=OtherProgramOfDesktopTests.*"_s});
    // The title won't do: the last test's window may still be named as active, and ours gets its number.
    EXPECT_TRUE(comesTrue([&] {
        const auto window = ApplicationWindows::active();
        return window && window->processID == editor.processId();
    }));
}

QString LauncherOverEditor::xdotool(const QStringList& arguments)
{
    return QString::fromUtf8(outputOf(u"xdotool"_s, arguments)).trimmed();
}

void LauncherOverEditor::open()
{
    m_launcher.toggle();
    ASSERT_TRUE(isActive(u"Dravlin"_s));
    ASSERT_TRUE(comesTrue([this] { return !m_model.isLoading(); }));
}

Form& LauncherOverEditor::openHalfFilledForm()
{
    auto* const form = new Form(&m_launcher.window(), u"New Note"_s, {});
    form->addField(u"Title"_s, u"half"_s);
    form->present({{u"Cancel"_s}});
    EXPECT_TRUE(hasKeyboard(*form));
    return *form;
}

bool LauncherOverEditor::isActive(const QString& title)
{
    return comesTrue([&] { return xdotool({u"getactivewindow"_s, u"getwindowname"_s}) == title; });
}

// The X server, the window manager and Qt hear of it one after the other, and the latter two may be wrong.
bool LauncherOverEditor::hasKeyboard(const QWidget& window)
{
    const ApplicationWindow place = desktopWindow(window);
    return comesTrue([&] {
        return ApplicationWindows::withKeyboard() == place.id && ApplicationWindows::isActive(place)
            && QApplication::activeWindow() == &window;
    });
}

bool LauncherOverEditor::isInFront(const QWidget& window)
{
    return comesTrue([&] {
        X11::Connection connection;
        const auto fromTheBottom = connection.numbers(connection.root(), "_NET_CLIENT_LIST_STACKING");
        return !fromTheBottom.isEmpty() && fromTheBottom.last() == desktopWindow(window).id;
    });
}

bool LauncherOverEditor::isClosed()
{
    return comesTrue([this] { return !m_launcher.window().isVisible(); });
}
