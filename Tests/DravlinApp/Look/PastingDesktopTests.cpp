#include "Look/Pasting.h"

#include "Look/FileDialog.h"
#include "Look/TextField.h"
#include "Look/TextWell.h"
#include "Support/ClipboardOwner.h"
#include "Support/Copying.h"
#include "Support/Testing.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QInputMethodEvent>
#include <QMenu>
#include <QPushButton>
#include <QTest>
#include <QVBoxLayout>
#include <QWindow>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct PastingDesktopTests : testing::Test {
    PastingDesktopTests()
    {
        for (QWidget* const widget : {static_cast<QWidget*>(&field), static_cast<QWidget*>(&well)}) {
            widget->show();
            EXPECT_TRUE(QTest::qWaitForWindowExposed(widget));
        }
    }

    static QMenu* openMenu(QWidget& widget)
    {
        const QPoint place(5, 5);
        QContextMenuEvent event(QContextMenuEvent::Mouse, place, widget.mapToGlobal(place));
        QWidget* const inner = widget.childAt(place); // of a well
        QApplication::sendEvent(inner ? inner : &widget, &event);
        return qobject_cast<QMenu*>(QApplication::activePopupWidget());
    }

    TextField field{u"Name"_s};
    TextWell well{u"Body"_s, TextWell::Kind::editable};
};

}

TEST_F(PastingDesktopTests, putsCopiedTextWhereItWasAskedFor)
{
    const ClipboardOwner copied({{"UTF8_STRING", "räuber"}});
    for (QWidget* const widget : {static_cast<QWidget*>(&field), static_cast<QWidget*>(&well)}) {
        QTest::keyClick(widget, Qt::Key_A);
        QTest::keyClick(widget, Qt::Key_V, Qt::ControlModifier);
        QTest::keyClicks(widget, u"b"_s); // at once, as a hurried hand or a program types
        QTest::keyClick(widget, Qt::Key_Insert, Qt::ShiftModifier);
        QTest::keyClicks(widget, u"c"_s);
    }
    EXPECT_TRUE(comesTrue([this] { return field.text() == u"aräuberbräuberc"_s; })) << field.text().toStdString();
    EXPECT_TRUE(comesTrue([this] { return well.text() == u"aräuberbräuberc"_s; })) << well.text().toStdString();

    field.clear();
    QMenu* const menu = openMenu(field);
    ASSERT_TRUE(menu);
    for (QAction* const action : menu->actions()) {
        if (action->text().startsWith(u"Paste"_s))
            action->trigger();
    }
    menu->close();
    EXPECT_TRUE(comesTrue([this] { return field.text() == u"räuber"_s; }));

    QTest::keyClick(&field, Qt::Key_V, Qt::ControlModifier);
    field.hide();
    QTest::keyClick(&well, Qt::Key_V, Qt::ControlModifier);
    EXPECT_TRUE(comesTrue([this] { return well.text() == u"aräuberbräubercräuber"_s; })); // asked later
    EXPECT_EQ(field.text(), u"räuber"_s);
}

TEST_F(PastingDesktopTests, pastesWhateverCanBeRead)
{
    const std::pair<QMap<QByteArray, QByteArray>, QString> cases[] = {
        {{{"text/uri-list", "file:///tmp/a%20b\r\nhttps://example.com\r\n"}}, u"/tmp/a b\nhttps://example.com"_s},
        {{{"UTF8_STRING", "M\xFCller"}}, u"M\uFFFDller"_s},
    };
    for (const auto& [formats, text] : cases) {
        const ClipboardOwner copied(formats);
        well.setText({});
        QTest::keyClick(&well, Qt::Key_V, Qt::ControlModifier);
        EXPECT_TRUE(comesTrue([&] { return well.text() == text; })) << well.text().toStdString();
    }
}

TEST_F(PastingDesktopTests, pastesNoPictureAsText)
{
    const struct {
        QString format;
        QByteArray data;
        QString pasted;
    } cases[] = {
        {u"image/png"_s, QByteArray(100, 'x'), {}},
        {u"image/png"_s, QByteArray(2'000'000, 'x'), {}}, // in several pieces
        {u"text/uri-list"_s, "file:///tmp/a%20b\r\n", u"/tmp/a b"_s},
    };
    for (const auto& [format, data, pasted] : cases) {
        copyElsewhere(data, format);
        field.clear();
        QTest::keyClick(&field, Qt::Key_V, Qt::ControlModifier);
        QTest::keyClicks(&field, u"."_s); // comes behind it
        EXPECT_TRUE(comesTrue([&] { return field.text().endsWith(u'.'); }));
        EXPECT_EQ(field.text().left(20), pasted + u'.');
    }
}

TEST_F(PastingDesktopTests, pastesWhatWasCopiedByThen)
{
    const ClipboardOwner copied({{"UTF8_STRING", "title"}}, ClipboardOwner::Manner::busy);
    QTest::keyClick(&field, Qt::Key_V, Qt::ControlModifier);
    ASSERT_TRUE(comesTrue([&] { return copied.isAsked(); }));
    const ClipboardOwner copiedNext({{"UTF8_STRING", "address"}});
    EXPECT_TRUE(comesTrue([this] { return !field.text().isEmpty(); }));
    EXPECT_EQ(field.text(), u"title"_s);
}

TEST_F(PastingDesktopTests, leavesATextAloneThatIsOnlyToBeRead)
{
    const ClipboardOwner copied({{"UTF8_STRING", "räuber"}});
    TextWell answer(u"Answer"_s, TextWell::Kind::readOnly, u"fixed"_s);
    field.setText(u"fixed"_s);
    field.setReadOnly(true);
    for (const Qt::Key key : {Qt::Key_A, Qt::Key_V, Qt::Key_X}) {
        QTest::keyClick(&field, key, Qt::ControlModifier);
        QTest::keyClick(&answer, key, Qt::ControlModifier);
    }
    QTest::keyClick(&well, Qt::Key_V, Qt::ControlModifier);
    EXPECT_TRUE(comesTrue([this] { return well.text() == u"räuber"_s; })); // asked later
    EXPECT_EQ(field.text(), u"fixed"_s);
    EXPECT_EQ(answer.document()->toPlainText(), u"fixed"_s);
}

TEST_F(PastingDesktopTests, keepsKeysAndClicksInTheirOrder)
{
    const ClipboardOwner copied({{"UTF8_STRING", "seeds"}}, ClipboardOwner::Manner::slow);
    QWidget form;
    QVBoxLayout rows(&form);
    TextField title{u"Title"_s}, tags{u"Tags"_s};
    TextWell body{u"Body"_s, TextWell::Kind::editable};
    QPushButton save(u"Save"_s);
    for (QWidget* const widget : {static_cast<QWidget*>(&title), static_cast<QWidget*>(&tags),
             static_cast<QWidget*>(&body), static_cast<QWidget*>(&save)})
        rows.addWidget(widget);
    QStringList saved;
    QObject::connect(&save, &QPushButton::clicked, [&] { saved = {title.text(), tags.text(), body.text()}; });
    form.show();
    form.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&form));
    title.setFocus();

    QWindow* const window = form.windowHandle(); // which gives keys to whatever has the keyboard
    const auto press = [window](Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(window, key, modifiers);
    };
    press(Qt::Key_V, Qt::ControlModifier);
    press(Qt::Key_Tab);
    press(Qt::Key_A);
    QTest::mouseClick(window, Qt::LeftButton, {}, body.geometry().center());
    press(Qt::Key_B);
    press(Qt::Key_V, Qt::ControlModifier);
    QTest::mouseClick(window, Qt::LeftButton, {}, save.geometry().center());
    EXPECT_TRUE(comesTrue([&] { return !saved.isEmpty(); }));
    EXPECT_EQ(saved, QStringList({u"seeds"_s, u"a"_s, u"bseeds"_s}));

    tags.setFocus(); // what was typed is kept as a draft when the window closes
    press(Qt::Key_V, Qt::ControlModifier);
    press(Qt::Key_C);
    window->close();
    EXPECT_TRUE(comesTrue([&] { return !form.isVisible(); }));
    EXPECT_EQ(tags.text(), u"aseedsc"_s);
}

// An input method begins anew wherever the keyboard goes to another field.
TEST_F(PastingDesktopTests, letsASyllableBeFinishedBeforeTheNextFieldGetsIt)
{
    const ClipboardOwner copied({{"UTF8_STRING", "seeds"}}, ClipboardOwner::Manner::slow);
    QWidget form;
    QVBoxLayout rows(&form);
    TextField title{u"Title"_s}, tags{u"Tags"_s}, place{u"Place"_s};
    for (TextField* const widget : {&title, &tags, &place})
        rows.addWidget(widget);
    form.show();
    form.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&form));
    title.setFocus();

    QTest::keyClick(form.windowHandle(), Qt::Key_V, Qt::ControlModifier);
    QTest::mouseClick(form.windowHandle(), Qt::LeftButton, {}, tags.geometry().center());
    QInputMethodEvent composing(u"복"_s, {}), finished;
    finished.setCommitString(u"보고"_s);
    QApplication::sendEvent(&title, &composing);
    EXPECT_TRUE(comesTrue([&] { return title.text() == u"seeds"_s; }));
    EXPECT_TRUE(title.hasFocus());
    QApplication::sendEvent(&title, &finished);
    QTest::mouseClick(form.windowHandle(), Qt::LeftButton, {}, place.geometry().center());
    QTest::keyClick(form.windowHandle(), Qt::Key_Period);
    EXPECT_TRUE(comesTrue([&] { return place.text() == u"."_s; })) << place.text().toStdString();
    EXPECT_EQ(tags.text(), u"보고"_s);
}

TEST_F(PastingDesktopTests, isUndoneApartFromWhatWasTypedAroundIt)
{
    const ClipboardOwner copied({{"UTF8_STRING", "räuber"}});
    const auto check = [](auto& widget) {
        const auto holds = [&](const QString& text) { return comesTrue([&] { return widget.text() == text; }); };
        QTest::keyClicks(&widget, u"ab"_s);
        QTest::keyClick(&widget, Qt::Key_V, Qt::ControlModifier);
        EXPECT_TRUE(holds(u"abräuber"_s));
        QTest::keyClicks(&widget, u"cd"_s);
        for (const QString& text : {u"abräuber"_s, u"ab"_s, QString()}) {
            QTest::keyClick(&widget, Qt::Key_Z, Qt::ControlModifier);
            EXPECT_EQ(widget.text(), text);
        }
    };
    check(field);
    check(well);

    const ClipboardOwner copiedNext({{"UTF8_STRING", "never"}}, ClipboardOwner::Manner::silent);
    QTest::keyClicks(&field, u"ab"_s);
    for (const Qt::Key key : {Qt::Key_V, Qt::Key_Z})
        QTest::keyClick(&field, key, Qt::ControlModifier);
    QTest::keyClicks(&field, u"c"_s);
    EXPECT_TRUE(comesTrue([this] { return field.text().endsWith(u'c'); }));
    EXPECT_EQ(field.text(), u"abc"_s);
}

TEST_F(PastingDesktopTests, doesNotWaitForAProgramThatHangs)
{
    const ClipboardOwner copied({{"UTF8_STRING", "never"}}, ClipboardOwner::Manner::silent);
    QElapsedTimer timer;
    timer.start();
    FileDialog::chooseExisting(nullptr, u"Import"_s, u"Import"_s, {});
    auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
    ASSERT_TRUE(dialog);
    auto* const fileName = dialog->findChild<QLineEdit*>(u"fileNameEdit"_s);
    for (QWidget* const widget :
        {static_cast<QWidget*>(&field), static_cast<QWidget*>(&well), static_cast<QWidget*>(fileName)}) {
        QTest::keyClick(widget, Qt::Key_V, Qt::ControlModifier);
        QTest::keyClicks(widget, u"on"_s);
        QMenu* const menu = openMenu(*widget);
        ASSERT_TRUE(menu);
        menu->close();
    }
    EXPECT_LT(timer.elapsed(), 10'000) << "Qt would have waited for 5 s or more each time";
    EXPECT_TRUE(
        comesTrue([&] { return field.text() == u"on"_s && well.text() == u"on"_s && fileName->text() == u"on"_s; }));
    dialog->reject();
}

TEST_F(PastingDesktopTests, holdsUpNobodyWhoQuits)
{
    const ClipboardOwner copied({{"UTF8_STRING", "never"}}, ClipboardOwner::Manner::silent);
    QTest::keyClick(&field, Qt::Key_V, Qt::ControlModifier);
    QApplication::closeAllWindows(); // closes each until it has gone
    EXPECT_FALSE(field.isVisible());
}
