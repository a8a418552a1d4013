#include "Look/Alert.h"

#include "Look/Controls.h"
#include "Look/Keyboard.h"
#include "Look/Label.h"

#include <QBoxLayout>
#include <QKeyEvent>

using namespace Qt::StringLiterals;

namespace {

constexpr int tileSide = 40;
constexpr int tileGap = 14;
constexpr int textWidth = 346;
constexpr int contentWidth = 520;
constexpr int tallest = 450; // however much a server has to say

// By Alert::Kind.
constexpr QLatin1StringView symbols[] = {"exclamationmark.bubble"_L1, "questionmark.bubble"_L1, "info.circle"_L1};

QWidget* emblem(const Alert::Description& description)
{
    if (description.picture.isNull())
        return Controls::tile(symbols[std::size_t(description.kind)]);
    auto* const picture = new QLabel;
    picture->setPixmap(description.picture.pixmap(tileSide));
    return picture;
}

}

// Who types into a question means the launcher or another program, and so does the space or the Return that follows. No
// button takes these then until the user goes to it.
void Alert::keyPressEvent(QKeyEvent* event)
{
    const bool isTyping = !event->text().isEmpty() && event->text().front().isPrint();
    if (isTyping) {
        for (QPushButton* const button : findChildren<QPushButton*>())
            button->setDefault(false);
        setFocus();
    }
    Dialog::keyPressEvent(event);
}

QPointer<Alert> Alert::open(QWidget* owner, Description description)
{
    return new Alert(owner, std::move(description));
}

Alert::Alert(QWidget* owner, Description description) : Dialog(owner, description.title, description.bond)
{
    auto* const column = new QVBoxLayout;
    column->setSpacing(4);
    column->addWidget(new Label(Label::Kind::title, description.title));
    if (!description.text.isEmpty())
        column->addWidget(new Label(Label::Kind::quiet, description.text));
    if (description.content) {
        column->addSpacing(8);
        column->addWidget(description.content);
    }
    column->addStretch();

    auto* const row = new QHBoxLayout;
    row->setSpacing(tileGap);
    row->addWidget(emblem(description), 0, Qt::AlignTop);
    row->addLayout(column, 1);
    setContent(row);

    if (description.buttons.empty())
        description.buttons.push_back({u"OK"_s});
    for (const Button& button : description.buttons)
        addButton(button.title, button.action ? Action([this, button] { answer(button.action); }) : Action());
    setMaximumHeight(tallest);
    setAttribute(Qt::WA_ShowWithoutActivating,
        description.leavesKeyboard || (description.comesLate && Keyboard::now().hasLeft(parentWidget())));
    present(tileSide + tileGap + (description.content ? contentWidth : textWidth), std::move(description.cancelled));
}
