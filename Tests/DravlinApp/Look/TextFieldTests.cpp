#include "Look/TextField.h"

#include "Support/Testing.h"

#include <QApplication>
#include <QClipboard>
#include <QTest>

using namespace Qt::StringLiterals;

namespace {

// As much as the developer utilities take.
const QString longText = u"{\"seeds\": [1, 2]}\n"_s.repeated(28'444);

struct TextFieldTests : testing::Test {
    void press(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) { QTest::keyClick(&field, key, modifiers); }

    TextField field{u"Body"_s};
};

}

TEST_F(TextFieldTests, keepsALongTextWholeAndLaysOutLittleOfIt)
{
    const QString other = longText.chopped(1) + u'!'; // which begins alike and is as long
    for (const QString& text : {u"dev: sha256 "_s, longText, u" and "_s, other, longText})
        field.insert(text);
    EXPECT_EQ(field.text(), u"dev: sha256 "_s + longText + u" and "_s + other + longText);
    EXPECT_LT(field.QLineEdit::text().size(), 200);

    field.selectAll();
    press(Qt::Key_X, Qt::ControlModifier);
    EXPECT_EQ(field.text(), QString());
    EXPECT_EQ(QApplication::clipboard()->text(), u"dev: sha256 "_s + longText + u" and "_s + other + longText);
    press(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_TRUE(field.text().endsWith(longText));

    field.setText(longText);
    EXPECT_EQ(field.text(), longText);
}

TEST_F(TextFieldTests, takesALongTextForOnePiece)
{
    const std::tuple<QList<Qt::Key>, Qt::KeyboardModifiers, QString> cases[] = {
        {{Qt::Key_Left, Qt::Key_X}, {}, u"ax"_s + longText + u"b"_s},
        {{Qt::Key_Left, Qt::Key_Right, Qt::Key_X}, {}, u"a"_s + longText + u"xb"_s},
        {{Qt::Key_Backspace}, {}, u"ab"_s},
        {{Qt::Key_Backspace}, Qt::ControlModifier, u"ab"_s},
        {{Qt::Key_Left, Qt::Key_Delete}, {}, u"ab"_s},
        {{Qt::Key_Left, Qt::Key_Left, Qt::Key_Delete}, Qt::ShiftModifier, u"b"_s},
    };
    for (const auto& [keys, modifiers, expected] : cases) {
        field.setText(u"ab"_s);
        field.setCursorPosition(1);
        field.insert(longText);
        for (const Qt::Key key : keys)
            press(key, modifiers);
        EXPECT_TRUE(field.text().toLower() == expected) << field.QLineEdit::text().toStdString();
    }
}
