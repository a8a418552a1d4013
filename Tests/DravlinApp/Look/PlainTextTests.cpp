#include "Look/Controls.h"
#include "Look/Label.h"
#include "Look/TextWell.h"
#include "Support/Testing.h"

#include <QApplication>
#include <QClipboard>
#include <QMimeData>
#include <QScrollBar>
#include <QTest>
#include <QToolTip>

using namespace Qt::StringLiterals;

TEST(PlainTextTests, neitherQtsLabelsNorTooltipsTakeMarkup)
{
    const QString markup = u"<h1></h1><img src='/etc/passwd' width=1 height=1>"_s;
    QLabel label(markup);
    label.show();
    QToolTip::showText({}, markup, &label);
    int labels = 0;
    for (QWidget* const window : QApplication::topLevelWidgets()) {
        if (const auto* const shown = qobject_cast<QLabel*>(window); shown && shown->text() == markup) {
            EXPECT_EQ(shown->textFormat(), Qt::PlainText);
            ++labels;
        }
    }
    EXPECT_EQ(labels, 2);
}

TEST(PlainTextTests, anAmpersandMakesNoShortcut)
{
    QWidget window;
    for (QAbstractButton* const control :
        QList<QAbstractButton*>{Controls::button(u"R&D"_s, {}), Controls::checkBox(u"R&D"_s)}) {
        control->setParent(&window);
        EXPECT_TRUE(control->shortcut().isEmpty());
    }
}

TEST(PlainTextTests, aLabelShowsAllOfALongWord)
{
    const Label label(Label::Kind::quiet, u"x"_s.repeated(100));
    EXPECT_GE(label.heightForWidth(200), 3 * label.heightForWidth(2000));
}

TEST(PlainTextTests, aWellGivesBackWhatItGot)
{
    for (const QString& text : {u"<b>bold</b> &amp;"_s, u"\n\n"_s, u"10\u00A0km\tfar "_s, u"a\u2028b"_s}) {
        TextWell well(u"Body"_s, TextWell::Kind::editable, text);
        well.moveCursor(QTextCursor::End);
        QTest::keyClick(&well, Qt::Key_Return, Qt::ShiftModifier);
        EXPECT_EQ(well.text(), text + u'\n');

        well.selectAll();
        well.copy();
        EXPECT_EQ(QApplication::clipboard()->text(), text + u'\n');
        EXPECT_FALSE(QApplication::clipboard()->mimeData()->hasHtml());
    }
    EXPECT_EQ(TextWell(u"Body"_s, TextWell::Kind::editable, u"a\r\nb"_s).text(), u"a\r\nb"_s);
}

// Qt would lay out these four megabytes for seconds.
TEST(PlainTextTests, aWellShowsTheFirstPartOfAnEndlessAnswerAndCopiesAll)
{
    const QString answer = u"spinach, peas\n"_s.repeated(300'000);
    TextWell well(u"Response"_s, TextWell::Kind::readOnly, answer);
    const auto copiesAll = [&](const QString& all) {
        EXPECT_LT(well.document()->characterCount(), 200'000);
        EXPECT_EQ(well.text(), all);
        well.selectAll();
        well.copy();
        EXPECT_EQ(QApplication::clipboard()->text(), all);
    };
    copiesAll(answer);
    using Voice = TextWell::Passage::Voice;
    well.setPassages({{Voice::user, u"You"_s, u"Seeds?"_s}, {Voice::other, u"AI"_s, answer}});
    copiesAll("You\nSeeds?\n\nAI\n"_L1 + answer);

    const QString emoji = u"🦄 "_s.repeated(28'000); // each takes as long as hundreds of letters
    well.setText(emoji);
    EXPECT_LT(well.document()->characterCount(), 4'000);
    EXPECT_EQ(well.text(), emoji);
}

TEST(PlainTextTests, aConversationKeepsItsLastLineInSight)
{
    TextWell well(u"Conversation"_s, TextWell::Kind::readOnly);
    well.setPassages({{TextWell::Passage::Voice::other, u"AI"_s, u"a line\n"_s.repeated(12)}});
    const QScrollBar& bar = *well.verticalScrollBar();
    well.show();
    for (const int height : {600, 200, 150, 170}) { // a notice comes below it, and goes
        well.resize(300, height);
        EXPECT_EQ(bar.value(), bar.maximum()) << height;
    }
    well.verticalScrollBar()->setValue(7);
    well.resize(300, 150);
    EXPECT_EQ(bar.value(), 7) << "the user reads there";
}
