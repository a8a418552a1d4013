#include "Look/Fingers.h"

#include "Look/Controls.h"
#include "Look/Table.h"

#include <QApplication>
#include <QLineEdit>
#include <QScrollArea>
#include <QScrollBar>
#include <QSignalSpy>
#include <QStyleHints>
#include <QTest>
#include <QToolTip>
#include <QVBoxLayout>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

// One finger on a page that is longer than its window.
class FingersTests : public testing::Test {
protected:
    static void SetUpTestSuite() { followFingers(*qApp); }

    FingersTests()
    {
        auto* const rows = new QVBoxLayout(m_content);
        for (QWidget* const control : {static_cast<QWidget*>(m_button), static_cast<QWidget*>(m_slider)})
            rows->addWidget(control);
        rows->addStretch();
        m_content->setFixedSize(300, 2000);
        m_page->resize(320, 400);
        m_page->show();
    }

    void press(QPoint place) { QTest::touchEvent(m_touched, m_screen).press(0, place); }
    void move(QPoint place) { QTest::touchEvent(m_touched, m_screen).move(0, place); }
    void release(QPoint place) { QTest::touchEvent(m_touched, m_screen).release(0, place); }
    void stroke(QPoint from, QPoint to)
    {
        press(from);
        for (int step = 1; step <= 10; ++step)
            move(from + (to - from) * step / 10);
        release(to);
    }
    void tap(QPoint place)
    {
        press(place);
        release(place);
    }
    QPoint middleOf(const QWidget& widget) const { return widget.mapTo(m_page.get(), widget.rect().center()); }
    int scrolled() const { return static_cast<QScrollArea&>(*m_page).verticalScrollBar()->value(); }

    int m_clicks = 0;
    QPushButton* const m_button = Controls::button(u"Save"_s, [this] { ++m_clicks; });
    QSlider* const m_slider = Controls::slider(u"Opacity"_s, 0, 100, {});
    QWidget* const m_content = new QWidget;
    const std::unique_ptr<QWidget> m_page{Controls::scrolling(m_content)};
    QWidget* m_touched = m_page.get();
    QPointingDevice* const m_screen = QTest::createTouchDevice();
};

TEST_F(FingersTests, clickByTapsAndScrollOrMoveByStrokes)
{
    tap(middleOf(*m_button));
    EXPECT_EQ(m_clicks, 1);

    m_slider->setValue(50);
    const QPoint handle = middleOf(*m_slider);
    stroke(handle, handle + QPoint(100, 5));
    EXPECT_GT(m_slider->value(), 80);
    EXPECT_EQ(scrolled(), 0);

    const QPoint button = middleOf(*m_button);
    press(button);
    move(button - QPoint(0, 100));
    EXPECT_TRUE(QTest::qWaitFor([this] { return scrolled() == 100; })) << scrolled();
    release(button - QPoint(0, 100));
    EXPECT_EQ(m_clicks, 1);
}

TEST_F(FingersTests, stopByATapWhatGoesOnScrolling)
{
    stroke({100, 300}, {100, 200});
    const int before = scrolled();
    ASSERT_TRUE(QTest::qWaitFor([&] { return scrolled() > before; }));
    m_button->move(m_button->x(), scrolled() + 100);
    tap({100, middleOf(*m_button).y()});
    EXPECT_EQ(m_clicks, 0);
    const int stopped = scrolled();
    tap(middleOf(*m_button));
    EXPECT_EQ(m_clicks, 1);
    EXPECT_EQ(scrolled(), stopped);
}

TEST_F(FingersTests, askForAMenuByStayingAndElseForTheTooltip)
{
    const auto hold = [this] {
        press(middleOf(*m_button));
        QTest::qWait(QGuiApplication::styleHints()->mousePressAndHoldInterval() + 100);
        release(middleOf(*m_button));
    };
    hold();
    EXPECT_EQ(m_clicks, 1) << "it has neither";

    m_button->setToolTip(u"Saves it"_s);
    hold();
    EXPECT_EQ(QToolTip::text(), m_button->toolTip());

    const QSignalSpy menus(m_button, &QWidget::customContextMenuRequested);
    m_button->setContextMenuPolicy(Qt::CustomContextMenu);
    hold();
    EXPECT_EQ(menus.size(), 1);
    EXPECT_EQ(m_clicks, 1);
}

// A dialog gives the widgets of its owner windows of their own.
TEST_F(FingersTests, pasteByAMenuAndTypeOnInTheSameField)
{
    QLineEdit fields[2];
    for (QLineEdit& field : fields) {
        field.setParent(m_page.get());
        field.setAttribute(Qt::WA_NativeWindow);
        field.setContextMenuPolicy(Qt::CustomContextMenu);
        field.show();
    }
    fields[1].move(0, 100);
    fields[0].setFocus();
    const QSignalSpy menus(&fields[1], &QWidget::customContextMenuRequested);
    QTest::touchEvent(&fields[1], m_screen).press(0, {5, 5});
    EXPECT_TRUE(QTest::qWaitFor([&] { return menus.size() == 1; }));
    QTest::touchEvent(&fields[1], m_screen).release(0, {5, 5});
    EXPECT_EQ(m_page->focusWidget(), &fields[1]);
}

TEST_F(FingersTests, moveTheRowsOfATableAsFarAsTheyGo)
{
    Table table(u"Contacts"_s, {{u"Name"_s, 1}}, {});
    QList<Table::Row> rows;
    for (int row = 0; row < 100; ++row)
        rows.append({QString::number(row), {u"Somebody"_s}});
    table.setRows(rows);
    table.resize(200, 300);
    table.show();
    m_touched = &table;
    const QModelIndex row = table.indexAt({50, 150});
    const int place = table.visualRect(row).y();
    press({50, 200});
    move({50, 150});
    EXPECT_TRUE(QTest::qWaitFor([&] { return table.visualRect(row).y() == place - 50; }));
    release({50, 150});
    EXPECT_FALSE(table.selectedRow());
    tap({50, 100});
    tap({50, 100});
    EXPECT_TRUE(table.selectedRow());
}
