#include "Look/Controls.h"

#include <QApplication>
#include <QTest>
#include <QVBoxLayout>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

// Runs with the theme that Qt takes from GTK, in which Return presses what has the keyboard. Users may ask for it.
TEST(ControlsDesktopTests, leaveReturnToTheirWindow)
{
    QCheckBox usual;
    QTest::keyClick(&usual, Qt::Key_Return);
    ASSERT_TRUE(usual.isChecked()) << "Qt has another theme";

    struct Window : QWidget {
        void keyPressEvent(QKeyEvent*) override { ++keys; }
        int keys = 0;
    } window;
    QVBoxLayout rows(&window);
    QCheckBox* const favorite = Controls::checkBox(u"Favorite"_s);
    QComboBox* const kind = Controls::choice(u"Kind"_s, {u"Plain"_s, u"List"_s});
    QPushButton* const cancel = Controls::button(u"Cancel"_s, [] { FAIL(); });
    rows.addWidget(favorite);
    rows.addWidget(kind);
    rows.addWidget(cancel);
    window.show();
    for (QWidget* const control :
        {static_cast<QWidget*>(favorite), static_cast<QWidget*>(kind), static_cast<QWidget*>(cancel)}) {
        for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter})
            QTest::keyClick(control, key);
    }
    EXPECT_EQ(window.keys, 6);
    EXPECT_FALSE(favorite->isChecked());
    EXPECT_FALSE(QApplication::activePopupWidget()) << "the choice is open";
}
