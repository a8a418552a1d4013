#include "Look/TextField.h"
#include "Look/TextWell.h"
#include "Support/Testing.h"

#include <QApplication>
#include <QInputMethodEvent>
#include <QSignalSpy>

using namespace Qt::StringLiterals;

namespace {

// What an input method has finished, and what it still holds.
void hand(QWidget& field, const QString& finished, const QString& composed)
{
    QInputMethodEvent event(composed, {});
    event.setCommitString(finished);
    QApplication::sendEvent(&field, &event);
}

struct ComposingTests : testing::Test {
    TextField title{u"Title"_s};
    TextWell body{u"Body"_s, TextWell::Kind::editable};
};

}

TEST_F(ComposingTests, leavesNoSyllableOut)
{
    title.setText(u"집"_s);
    title.setCursorPosition(0);
    body.setText(u"첫 줄\n집"_s);
    body.moveCursor(QTextCursor::End);
    const QSignalSpy titleChanges(&title, &TextField::changed);
    const QSignalSpy bodyChanges(&body, &TextWell::textChanged);
    for (QWidget* const field : {static_cast<QWidget*>(&title), static_cast<QWidget*>(&body)}) {
        hand(*field, u"안"_s, {});
        hand(*field, {}, u"녕"_s);
    }
    EXPECT_EQ(title.text(), u"안녕집"_s);
    EXPECT_EQ(body.text(), u"첫 줄\n집안녕"_s);
    EXPECT_EQ(titleChanges.size(), 2);
    EXPECT_GE(bodyChanges.size(), 2);
}

// As ibus does after a click into the next field, for which Qt has finished the syllable by itself.
TEST_F(ComposingTests, writesNothingTwice)
{
    hand(title, {}, u"녕"_s);
    hand(title, u"녕"_s, {});
    for (int time = 0; time < 2; ++time) {
        hand(body, {}, {});
        hand(body, u"녕"_s, {});
    }
    EXPECT_EQ(title.text(), u"녕"_s);
    EXPECT_EQ(body.text(), QString());

    for (int syllable = 0; syllable < 2; ++syllable) { // typed again
        hand(body, {}, u"녕"_s);
        hand(body, u"녕"_s, {});
    }
    EXPECT_EQ(body.text(), u"녕녕"_s);
}
