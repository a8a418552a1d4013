#include "Look/Windows.h"

#include "DravlinApp/Actions/TestLauncher.h"
#include "DravlinApp/OtherWindow.h"
#include "Panel/LauncherPanel.h"

#include <QCursor>

using namespace Qt::StringLiterals;

// With two displays, of which the right one has a panel at its lower edge.
TEST(WindowsBesidePanelsDesktopTests, openWhereNoPanelCoversThem)
{
    OtherWindow panel;
    panel.setGeometry(1280, 500, 1024, 268);
    setNumbers(panel.winId(), "_NET_WM_STRUT_PARTIAL", {0, 0, 0, 300, 0, 0, 0, 0, 0, 0, 1280, 2303});
    panel.opened();
    for (const auto& [pointer, lowest] : {std::pair(QPoint(1800, 300), 500), std::pair(QPoint(600, 300), 800)}) {
        outputOf(u"xdotool"_s, {u"mousemove"_s, QString::number(pointer.x()), QString::number(pointer.y())});
        ASSERT_TRUE(comesTrue([&] { return QCursor::pos() == pointer; }));
        QWidget window;
        window.resize(600, 2'000);
        presentWindow(window);
        EXPECT_LT(window.geometry().bottom(), lowest);
        EXPECT_GT(window.geometry().bottom(), lowest - 20) << "the room is used";

        TestLauncher launcher;
        LauncherPanel searching(launcher.model());
        searching.winId(); // its controller makes the window
        searching.present();
        // While it moves to another display, Qt 6.8 takes it for as high as before.
        EXPECT_TRUE(comesTrue([&] { return searching.geometry().bottom() < lowest; })) << searching.geometry().bottom();
    }
}
