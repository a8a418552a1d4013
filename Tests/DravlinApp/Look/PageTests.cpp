#include "Look/Page.h"

#include "Look/Controls.h"
#include "Look/Table.h"
#include "Support/Testing.h"

#include <QApplication>
#include <QClipboard>
#include <QTest>
#include <QWheelEvent>

using namespace Qt::StringLiterals;

TEST(PageTests, isNeverNarrowerThanItsButtons)
{
    Page page({.title = u"Extensions"_s, .size = {200, 200}, .minimumSize = QSize(100, 100)});
    QPushButton* const first = Controls::button(u"Import Signed Package…"_s, {});
    QPushButton* const last = Controls::button(u"Trust"_s, {});
    page.addRow({first}, {last});
    page.present();
    const auto holdsBoth = [&] {
        page.resize(100, 100);
        return last->width() == last->sizeHint().width() && first->geometry().right() < last->x()
            && page.rect().contains(last->geometry());
    };
    EXPECT_TRUE(QTest::qWaitFor(holdsBoth));
    last->setText(u"Trust the Publisher of This Extension"_s);
    EXPECT_TRUE(QTest::qWaitFor(holdsBoth));
}

TEST(PageTests, aTablesSelectionStaysWithItsRow)
{
    const auto rows = [](const QString& ids) {
        QList<Table::Row> all;
        for (const QChar id : ids)
            all.append({id, {id}});
        return all;
    };
    Table table(u"Extensions"_s, {{u"Name"_s, 1}}, u"None yet."_s);
    std::optional<int> told;
    QObject::connect(&table, &Table::selectedRowChanged, [&] { told = table.selectedRow(); });
    table.setRows(rows(u"bc"_s));
    table.selectRow(1);
    EXPECT_EQ(told, 1);
    table.setRows(rows(u"abc"_s));
    EXPECT_EQ(told, 2);
    table.setRows(rows(u"abd"_s));
    EXPECT_EQ(told, std::nullopt);
}

TEST(PageTests, theDownKeyBeginsATableWithItsFirstRow)
{
    Table table(u"Extensions"_s, {{u"Name"_s, 1}}, u"None yet."_s);
    table.setRows({{u"a"_s, {u"a"_s}}, {u"b"_s, {u"b"_s}}});
    table.show();
    ASSERT_TRUE(QTest::qWaitFor([&] { return table.hasFocus(); }));
    EXPECT_EQ(table.selectedRow(), std::nullopt);
    QTest::keyClick(&table, Qt::Key_Down);
    EXPECT_EQ(table.selectedRow(), 0);
}

TEST(PageTests, copyingFromATableWithoutATextKeepsTheClipboard)
{
    Table table(u"Contacts"_s, {{u"Name"_s, 1}, {u"Email"_s, 1}}, u"None yet."_s);
    table.show();
    const auto copied = [&table] {
        QGuiApplication::clipboard()->setText(u"kept"_s);
        QTest::keyClick(&table, Qt::Key_C, Qt::ControlModifier);
        return QGuiApplication::clipboard()->text();
    };
    EXPECT_EQ(copied(), u"kept"_s) << "no rows";
    table.setRows({{u"a"_s, {u"Ada"_s, {}}}});
    EXPECT_EQ(copied(), u"kept"_s) << "none selected";
    table.setCurrentIndex(table.model()->index(0, 1));
    EXPECT_EQ(copied(), u"kept"_s) << "an empty cell";
    table.selectRow(0);
    EXPECT_EQ(copied(), u"Ada"_s);
}

// Else whoever scrolls the settings changes one of them.
TEST(PageTests, aChoiceLeavesTheWheelAndCtrlTabToItsPage)
{
    QComboBox* const choice = Controls::choice(u"Order"_s, {u"By date"_s, u"By name"_s});
    auto* const first = new Section;
    first->add(choice);
    const std::unique_ptr<QTabWidget> tabs(
        Controls::tabs(u"Settings"_s, {{u"Notes"_s, first}, {u"Keys"_s, new Section}}));
    tabs->show();
    QWheelEvent down({5, 5}, {5, 5}, {}, {0, -120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    QApplication::sendEvent(choice, &down);
    EXPECT_EQ(choice->currentIndex(), 0);
    QTest::keyClick(choice, Qt::Key_Tab, Qt::ControlModifier);
    EXPECT_EQ(tabs->currentIndex(), 1);
}
