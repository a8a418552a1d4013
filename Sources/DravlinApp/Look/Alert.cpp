#include "Look/Alert.h"

#include "Look/Label.h"
#include "Look/Symbols.h"

#include <QBoxLayout>
#include <QPainter>
#include <QScrollArea>

using namespace Qt::StringLiterals;

namespace {

constexpr int tileSide = 40;
constexpr int tileGap = 14;
constexpr int textWidth = 346;
constexpr int tallestText = 360;

// By Alert::Kind.
constexpr QLatin1StringView symbols[] = {"exclamationmark.bubble"_L1, "questionmark.bubble"_L1, "info.circle"_L1};

class Tile : public QWidget {
public:
    Tile(const QString& symbol, const QIcon& picture) : m_symbol(symbol), m_picture(picture)
    {
        setFixedSize(tileSide, tileSide);
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        if (!m_picture.isNull())
            return m_picture.paint(&painter, rect());
        constexpr int side = 22;
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(palette().alternateBase());
        painter.drawRoundedRect(rect(), 10, 10);
        painter.drawPixmap((tileSide - side) / 2, (tileSide - side) / 2,
            Symbols::pixmap(m_symbol, side, palette().color(QPalette::Highlight), devicePixelRatioF()));
    }

private:
    const QString m_symbol;
    const QIcon m_picture;
};

QWidget* message(const QString& title, const QString& text)
{
    auto* const texts = new QWidget;
    auto* const column = new QVBoxLayout(texts);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(4);
    column->addWidget(new Label(Label::Kind::title, title));
    if (!text.isEmpty())
        column->addWidget(new Label(Label::Kind::quiet, text));
    column->addStretch();
    if (texts->heightForWidth(textWidth) <= tallestText)
        return texts;

    // However much a server has to say, the buttons stay on the screen.
    auto* const scrolled = new QScrollArea;
    scrolled->setAccessibleName(title);
    scrolled->setFrameShape(QFrame::NoFrame);
    scrolled->setWidgetResizable(true);
    scrolled->setWidget(texts);
    scrolled->setFixedHeight(tallestText);
    return scrolled;
}

}

QPointer<Alert> Alert::open(QWidget* owner, Description description)
{
    return new Alert(owner, std::move(description));
}

Alert::Alert(QWidget* owner, Description description) : Dialog(owner, description.title, description.text)
{
    if (description.buttons.empty())
        description.buttons.push_back({u"OK"_s});
    for (const Button& button : description.buttons)
        addButton(button.title, button.action ? Action([this, button] { answer(button.action); }) : Action());

    auto* const column = new QVBoxLayout;
    column->setSpacing(12);
    column->addWidget(message(description.title, description.text));
    if (description.content)
        column->addWidget(description.content);

    auto* const row = new QHBoxLayout;
    row->setSpacing(tileGap);
    row->addWidget(new Tile(symbols[std::size_t(description.kind)], description.picture), 0, Qt::AlignTop);
    row->addLayout(column, 1);
    present(row, tileSide + tileGap + (description.content ? 520 : textWidth), std::move(description.cancelled));
}
