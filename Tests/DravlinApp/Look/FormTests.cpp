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

struct FormDraftTests : testing::Test {
    using Contents = QStringList; // title, kind, body, and whether it is a favorite

    OpenDialog opened(const QString& id, const Contents& given, const QString& form = u"Note"_s)
    {
        auto* const note = new Form(nullptr, form, {});
        note->addField(u"Title"_s, given[0]);
        note->addChoice(u"Kind"_s, {u"Plain"_s, u"List"_s}, given[1] == u"List"_s);
        note->addTextWell(u"Body"_s, given[2]);
        note->addCheckBox(u"Favorite"_s, !given[3].isEmpty());
        note->keepDraft({u"note"_s, id});
        note->present({{u"Save"_s, [this](const Form::Reply& reply) { saving.push_back(reply); }}, {u"Cancel"_s}});
        return OpenDialog(form);
    }

    static OpenDialog type(const OpenDialog& form, const Contents& typed)
    {
        form.fill(u"Title"_s, typed[0]);
        form.fill(u"Kind"_s, typed[1]);
        form.fill(u"Body"_s, typed[2]);
        if (form.isChecked(u"Favorite"_s) == typed[3].isEmpty())
            form.press(u"Favorite"_s);
        return form;
    }

    static Contents contentsOf(const OpenDialog& form)
    {
        return {form.value(u"Title"_s), form.value(u"Kind"_s), form.value(u"Body"_s),
            form.isChecked(u"Favorite"_s) ? u"favorite"_s : QString()};
    }

    static bool offers(const OpenDialog& form)
    {
        return std::ranges::any_of(form.window().findChildren<QPushButton*>(),
            [](const QPushButton* button) { return button->text().startsWith("Bring "_L1) && button->isVisible(); });
    }

    std::vector<Form::Reply> saving;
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

TEST_F(FormTests, goesOnFromAFieldToATextThatIsStillToBeWritten)
{
    const OpenDialog form(u"New Note"_s);
    const auto type = [&](const QString& text, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClicks(form.window().focusWidget(), text);
        QTest::keyClick(form.window().focusWidget(), Qt::Key_Return, modifiers);
    };
    type(u"Seeds"_s);
    type(u"peas"_s);
    EXPECT_EQ(form.value(u"Body"_s), u"peas\n"_s);
    EXPECT_TRUE(saving.empty());

    auto* const title = form.window().findChild<QLineEdit*>();
    title->setFocus();
    type(u" in May"_s);
    EXPECT_EQ(saving.size(), 1u);
    saving.clear();
    ASSERT_TRUE(QTest::qWaitFor([&] { return title->isEnabled(); }));
    form.fill(u"Body"_s, {});
    type({}, Qt::ControlModifier);
    EXPECT_EQ(saving.size(), 1u);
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

TEST_F(FormDraftTests, keepWhatWasTypedUntilItIsSavedOrCancelled)
{
    const Contents given = {u"Seeds"_s, u"Plain"_s, {}, u"favorite"_s},
                   typed = {u"Seeds in May"_s, u"List"_s, u"peas\n beans"_s, {}};
    const auto open = [&] { return opened(u"../a note's identifier"_s, given); };
    type(open(), typed).cancel();
    OpenDialog form = opened(u"another note"_s, given);
    EXPECT_EQ(contentsOf(form), given);
    form.cancel();
    form = open();
    EXPECT_EQ(contentsOf(form), typed);
    form.press(u"Cancel"_s);

    form = type(open(), typed);
    form.press(u"Save"_s);
    form.cancel(); // while it is being saved
    form = open();
    EXPECT_EQ(contentsOf(form), typed);
    form.cancel();
    saving.at(0).accept();
    form = open();
    EXPECT_EQ(contentsOf(form), given);
    EXPECT_FALSE(offers(form));
    form.cancel();
}

TEST_F(FormDraftTests, areNotBroughtBackByAnInputMethodThatComesLate)
{
    const OpenDialog form = opened({}, {{}, u"Plain"_s, {}, {}});
    QLineEdit& title = *form.window().findChild<QLineEdit*>();
    QInputMethodEvent composing(u"녕"_s, {});
    QApplication::sendEvent(&title, &composing);
    ASSERT_FALSE(Drafts::kept({u"note"_s, {}}).isEmpty());
    form.press(u"Cancel"_s);
    QInputMethodEvent done;
    done.setCommitString(u"녕"_s);
    QApplication::sendEvent(&title, &done); // the form is still to be deleted
    EXPECT_TRUE(Drafts::kept({u"note"_s, {}}).isEmpty());
}

TEST_F(FormDraftTests, startBlankForANewRecordAndOfferWhatWasTypedBefore)
{
    const Contents blank = {{}, u"Plain"_s, {}, {}}, dentist = {u"Dentist"_s, u"Plain"_s, u"ask for Monday"_s, {}},
                   flat = {u"Flat"_s, u"List"_s, {}, {}};
    const auto open = [&] {
        const OpenDialog form = opened({}, blank);
        EXPECT_EQ(contentsOf(form), blank);
        EXPECT_EQ(form.window().focusWidget()->accessibleName(), u"Title"_s);
        return form;
    };
    EXPECT_FALSE(offers(type(open(), dentist)));
    OpenDialog(u"Note"_s).cancel();
    EXPECT_TRUE(offers(type(open(), flat)));
    OpenDialog(u"Note"_s).cancel();

    OpenDialog form = open();
    form.press(u"Bring It Back"_s);
    EXPECT_EQ(contentsOf(form), flat);
    for (const Contents& kept : {dentist, flat, dentist}) {
        form.press(u"Bring Back Another"_s);
        EXPECT_EQ(contentsOf(form), kept);
    }
    form.fill(u"Body"_s, u"ask for Tuesday"_s);
    form.cancel();
    form = open();
    form.press(u"Bring It Back"_s);
    EXPECT_EQ(form.value(u"Body"_s), u"ask for Tuesday"_s) << "it was typed last";
    form.press(u"Cancel"_s);
    form = open();
    form.press(u"Bring It Back"_s);
    EXPECT_EQ(contentsOf(form), flat);
    EXPECT_FALSE(offers(form));
    form.press(u"Save"_s);
    form.cancel(); // while it is being saved
    form = open();
    EXPECT_TRUE(offers(form));
    saving.at(0).accept();
    form.press(u"Bring It Back"_s);
    EXPECT_EQ(contentsOf(form), blank);
    EXPECT_FALSE(offers(form));
    form.cancel();
}

TEST_F(FormDraftTests, neverCoverWhatIsNewer)
{
    const QString id = u"changed by a sync"_s;
    const Contents before = {u"Seeds"_s, u"Plain"_s, u"peas"_s, {}},
                   newer = {u"Seeds"_s, u"List"_s, u"peas, beans and kale"_s, u"favorite"_s};
    type(opened(id, before), {u"Seeds in May"_s, u"Plain"_s, u"peas"_s, {}}).cancel();
    OpenDialog form = opened(id, newer);
    EXPECT_EQ(contentsOf(form), newer);
    form.press(u"Bring It Back"_s);
    const Contents both = {u"Seeds in May"_s, newer[1], newer[2], newer[3]};
    EXPECT_EQ(contentsOf(form), both);
    form.cancel();
    form = opened(id, newer);
    EXPECT_EQ(contentsOf(form), newer) << "the user may only have had a look";
    EXPECT_TRUE(offers(form));
    form.cancel();
}

TEST_F(FormDraftTests, leadBackToTheFormThatIsStillOpen)
{
    const Contents blank = {{}, u"Plain"_s, {}, {}}, typed = {u"Seeds"_s, u"List"_s, u"peas"_s, {}};
    const OpenDialog edited = type(opened(u"a note"_s, blank), typed);
    opened(u"a note"_s, blank);
    EXPECT_EQ(OpenDialog::titles(), QStringList{u"Note"_s}) << "what is saved in one would be lost by the other";
    EXPECT_EQ(contentsOf(edited), typed);
    edited.press(u"Cancel"_s);

    opened({}, blank);
    const OpenDialog first = type(opened({}, blank), typed);
    opened({}, blank, u"Second"_s).press(u"Bring It Back"_s);
    EXPECT_EQ(OpenDialog::titles(), QStringList{u"Note"_s});
    EXPECT_EQ(contentsOf(first), typed);

    const OpenDialog second = opened({}, blank, u"Second"_s);
    const auto says = [&](const QString& sentence) {
        const QList<QLabel*> labels = second.window().findChildren<QLabel*>();
        return std::ranges::any_of(labels, [&](const QLabel* label) { return label->text() == sentence; });
    };
    EXPECT_TRUE(says(u"Another one that you began is still open."_s));
    first.window().activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&first.window()));
    first.cancel();
    second.window().activateWindow();
    EXPECT_TRUE(QTest::qWaitFor([&] { return says(u"What you typed here last isn't saved."_s); }));
    second.press(u"Bring It Back"_s);
    EXPECT_EQ(contentsOf(second), typed);
    second.press(u"Cancel"_s);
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
