#include "Look/Alert.h"

#include "DravlinApp/Dialogs.h"

#include <QScreen>

using namespace Qt::StringLiterals;

TEST(AlertTests, answersOnceAndAfterItHasClosed)
{
    const struct {
        std::function<void(const OpenDialog&)> act;
        QString answer;
    } cases[] = {
        {[](const OpenDialog& alert) { alert.press(u"Merge & Keep"_s); }, u"merge"_s},
        {[](const OpenDialog& alert) { alert.press(u"Replace"_s); }, u"replace"_s},
        {[](const OpenDialog& alert) { alert.press(u"Cancel"_s); }, u"cancelled"_s},
        {[](const OpenDialog& alert) { alert.cancel(); }, u"cancelled"_s},
        {[](const OpenDialog& alert) { alert.window().close(); }, u"cancelled"_s},
        {[](const OpenDialog& alert) { alert.window().reject(); }, u"cancelled"_s},
    };
    for (const auto& [act, answer] : cases) {
        QWidget owner;
        auto* const part = new QWidget(&owner);
        owner.show();
        QStringList answers;
        const auto note = [&](const QString& name) { return [&, name] { answers << name << OpenDialog::titles(); }; };
        const QPointer<Alert> alert = Alert::open(part,
            {.title = u"Import?"_s,
                .text = u"Three conflicts."_s,
                .buttons = {{u"Merge & Keep"_s, note(u"merge"_s)}, {u"Replace"_s, note(u"replace"_s)}, {u"Cancel"_s}},
                .cancelled = note(u"cancelled"_s)});
        const OpenDialog open(u"Import?"_s);
        EXPECT_EQ(alert->parent(), &owner);
        EXPECT_FALSE(part->testAttribute(Qt::WA_NativeWindow));
        EXPECT_EQ(open.text(), u"Three conflicts."_s);
        EXPECT_EQ(open.buttons(), QStringList({u"Merge & Keep"_s, u"Replace"_s, u"Cancel"_s}));

        act(open);
        alert->reject();
        alert->findChild<QPushButton*>()->click();
        EXPECT_EQ(answers, QStringList{answer});
        EXPECT_TRUE(QTest::qWaitFor([&] { return alert.isNull(); }));
    }
}

TEST(AlertTests, takesNothingTypedForAnotherWindowAsAYes)
{
    QWidget owner;
    owner.show();
    int answers = 0;
    const QPointer<Alert> alert =
        Alert::open(&owner, {.title = u"Allow?"_s, .buttons = {{u"Allow"_s, [&] { ++answers; }}, {u"Cancel"_s}}});
    for (const char letter : std::string_view("new note"))
        QTest::keyClick(alert->focusWidget(), letter);
    QTest::keyClick(alert->focusWidget(), Qt::Key_Return);
    EXPECT_TRUE(alert && alert->isVisible());
    EXPECT_EQ(answers, 0);
}

TEST(AlertTests, outlastsTheAlertThatOpenedIt)
{
    QPointer<Alert> first;
    const auto askAgain = [&] { Alert::open(first, {.title = u"Trust the publisher?"_s}); };
    first = Alert::open(nullptr, {.title = u"Install?"_s, .buttons = {{u"Install"_s, askAgain}}});
    OpenDialog(u"Install?"_s).press(u"Install"_s);
    ASSERT_TRUE(QTest::qWaitFor([&] { return first.isNull(); }));
    OpenDialog(u"Trust the publisher?"_s).press(u"OK"_s);
}

TEST(AlertTests, keepsItsButtonsOnTheScreenWhateverItSays)
{
    for (const QString& text : {u"line\n"_s.repeated(500), u"x"_s.repeated(5000)}) {
        const QPointer<Alert> alert = Alert::open(nullptr, {.title = u"Failed"_s, .text = text});
        EXPECT_TRUE(alert->screen()->geometry().contains(alert->geometry()));
        OpenDialog(u"Failed"_s).press(u"OK"_s);
    }
}
