#include "Panel/LauncherPanel.h"

#include <QFrame>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QScreen>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

constexpr QSize panelSize(900, 560);
constexpr int cornerRadius = 14;

QFont fontOfSize(int pixels)
{
    QFont font;
    font.setPixelSize(pixels);
    return font;
}

QFrame* divider()
{
    auto* line = new QFrame;
    line->setFixedHeight(1);
    line->setAutoFillBackground(true);
    line->setBackgroundRole(QPalette::Mid);
    return line;
}

}

LauncherPanel::LauncherPanel() : m_searchField(new QLineEdit)
{
    setWindowTitle(u"Dravlin"_s);
    setWindowFlag(Qt::FramelessWindowHint);
    setAttribute(Qt::WA_TranslucentBackground); // around the rounded corners
    setFixedSize(panelSize);

    m_searchField->setFrame(false);
    m_searchField->setFont(fontOfSize(22));
    m_searchField->setPlaceholderText(u"Search Dravlin"_s);
    m_searchField->setAccessibleName(u"Search Dravlin"_s);
    auto* header = new QVBoxLayout;
    header->setContentsMargins(20, 18, 20, 12);
    header->addWidget(m_searchField);

    auto* name = new QLabel(u"Dravlin"_s);
    name->setFont(fontOfSize(12));
    name->setContentsMargins(16, 8, 16, 8);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(header);
    layout->addWidget(divider());
    layout->addStretch();
    layout->addWidget(divider());
    layout->addWidget(name);
}

void LauncherPanel::showEvent(QShowEvent* event)
{
    move(screen()->availableGeometry().center() - rect().center());
    m_searchField->setFocus();
    QWidget::showEvent(event);
}

void LauncherPanel::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Escape)
        close();
    else
        QWidget::keyPressEvent(event);
}

void LauncherPanel::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(palette().color(QPalette::Mid));
    painter.setBrush(palette().color(QPalette::Window));
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), cornerRadius, cornerRadius);
}
