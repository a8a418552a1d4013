#include "Look/Form.h"

#include "DravlinApp/Dialogs.h"

#include <QScreen>

using namespace Qt::StringLiterals;

namespace {

// Its store answers when the test says so.
struct FormTests : testing::Test {
    FormTests()
    {
        auto* const note = new Form(&owner, u"New Note"_s, u"Notes stay local."_s);
        const QLineEdit* const title = note->addField(u"Title"_s);
        note->addChoice(u"Kind"_s, {u"Plain"_s, u"List"_s});
        note->addTextWell(u"Body"_s);
        note->addCheckBox(u"Favorite"_s, false);
        const auto save = [this, title](const Form::Reply& reply) {
            if (title->text().isEmpty())
                return reply.refuse(u"Cannot Save"_s, u"A title is required."_s);
            saving.push_back(reply);
        };
        note->present({{u"Save"_s, save}, {u"Cancel"_s}}, [this] { ++cancellations; });
    }

    QWidget owner;
    std::vector<Form::Reply> saving;
    int cancellations = 0;
};

}

TEST_F(FormTests, keepsWhatWasTypedUntilItIsAccepted)
{
    const OpenDialog form(u"New Note"_s);
    form.fill(u"Kind"_s, u"List"_s);
    form.fill(u"Body"_s, u"peas\nbeans"_s);
    form.press(u"Favorite"_s);
    form.press(u"Save"_s);
    const OpenDialog refusal(u"Cannot Save"_s);
    EXPECT_EQ(refusal.window().parent(), &form.window());
    refusal.press(u"OK"_s);

    form.fill(u"Title"_s, u"Seeds"_s);
    form.press(u"Save"_s);
    saving.at(0).refuse(u"Disk Full"_s, {});
    OpenDialog(u"Disk Full"_s).cancel();
    EXPECT_EQ(form.value(u"Title"_s), u"Seeds"_s);
    EXPECT_EQ(form.value(u"Kind"_s), u"List"_s);
    EXPECT_EQ(form.value(u"Body"_s), u"peas\nbeans"_s);
    EXPECT_TRUE(form.isChecked(u"Favorite"_s));

    form.press(u"Save"_s);
    saving.at(1).accept();
    EXPECT_EQ(OpenDialog::titles(), QStringList());
    EXPECT_EQ(cancellations, 0);
}

TEST_F(FormTests, restsWhileItWaitsAndNoLonger)
{
    const OpenDialog form(u"New Note"_s);
    form.fill(u"Title"_s, u"Seeds"_s);
    form.press(u"Save"_s);
    QTest::keyClick(form.window().focusWidget(), Qt::Key_Return);
    EXPECT_EQ(saving.size(), 1u);
    EXPECT_ANY_THROW(form.fill(u"Title"_s, u"never saved"_s));

    saving.clear();
    const auto* const title = form.window().findChild<QLineEdit*>();
    EXPECT_TRUE(QTest::qWaitFor([&] { return title->isEnabled(); }));
    EXPECT_EQ(form.window().focusWidget(), title);
}

TEST_F(FormTests, stillTellsOfARefusalThatComesAfterItHasGone)
{
    const OpenDialog form(u"New Note"_s);
    const QPointer<Dialog> window = &form.window();
    form.fill(u"Title"_s, u"Seeds"_s);
    form.press(u"Save"_s);
    form.press(u"Cancel"_s);
    ASSERT_TRUE(QTest::qWaitFor([&] { return window.isNull(); }));
    EXPECT_EQ(cancellations, 0) << "it may still be accepted";

    saving.at(0).refuse(u"Disk Full"_s, {});
    saving.clear();
    const OpenDialog refusal(u"Disk Full"_s);
    EXPECT_EQ(cancellations, 0) << "the next window would cover it";
    refusal.press(u"OK"_s);
    EXPECT_TRUE(QTest::qWaitFor([&] { return cancellations == 1; }));
}

TEST(FormDraftTests, keepWhatWasTypedUntilItIsSavedOrCancelled)
{
    std::vector<Form::Reply> saving;
    const auto open = [&] {
        auto* const note = new Form(nullptr, u"Edit Note"_s, {});
        note->addField(u"Title"_s, u"Seeds"_s);
        note->addChoice(u"Kind"_s, {u"Plain"_s, u"List"_s});
        note->addTextWell(u"Body"_s);
        note->addCheckBox(u"Favorite"_s, true);
        note->keepDraft(u"../a note's identifier"_s);
        note->present({{u"Save"_s, [&](const Form::Reply& reply) { saving.push_back(reply); }}, {u"Cancel"_s}});
        return OpenDialog(u"Edit Note"_s);
    };
    const auto contents = [](const OpenDialog& form) {
        return QStringList{form.value(u"Title"_s), form.value(u"Kind"_s), form.value(u"Body"_s),
            form.isChecked(u"Favorite"_s) ? u"favorite"_s : QString()};
    };
    const QStringList given = {u"Seeds"_s, u"Plain"_s, {}, u"favorite"_s},
                      typed = {u"Seeds in May"_s, u"List"_s, u"peas\n beans"_s, {}};
    const auto type = [&](const OpenDialog& form) {
        EXPECT_EQ(contents(form), given);
        form.fill(u"Title"_s, typed[0]);
        form.fill(u"Kind"_s, typed[1]);
        form.fill(u"Body"_s, typed[2]);
        form.press(u"Favorite"_s);
    };

    OpenDialog form = open();
    type(form);
    form.cancel();
    form = open();
    EXPECT_EQ(contents(form), typed);
    form.press(u"Cancel"_s);

    form = open();
    type(form);
    form.press(u"Save"_s);
    form.cancel(); // while it is being saved
    form = open();
    EXPECT_EQ(contents(form), typed);
    form.cancel();
    saving.at(0).accept();
    form = open();
    EXPECT_EQ(contents(form), given);
    form.cancel();
}

TEST_F(FormTests, keepsItsButtonsOnASmallDisplay)
{
    const int display = owner.screen()->availableSize().height();
    auto* const large = new Form(&owner, u"Large"_s, {});
    large->addTextWell(u"Body"_s)->setFixedHeight(2 * display);
    large->present({{u"Save"_s}});
    EXPECT_LT(large->height(), display);
    EXPECT_GT(large->height(), display / 2);
}
