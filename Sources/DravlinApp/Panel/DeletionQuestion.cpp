#include "Panel/DeletionQuestion.h"

#include "Look/Palette.h"
#include "Look/Surface.h"

#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

DeletionQuestion::DeletionQuestion(QWidget* parent) : QDialog(parent, Qt::Dialog | Qt::FramelessWindowHint)
{
    setWindowTitle(u"Delete clipboard item?"_s);

    auto* title = new QLabel(windowTitle());
    title->setFont(fontOfSize(15, QFont::DemiBold));
    auto* consequence =
        new QLabel(u"This removes the selected item from Dravlin history. This action cannot be undone."_s);
    consequence->setFont(fontOfSize(13));
    consequence->setForegroundRole(QPalette::PlaceholderText);
    consequence->setWordWrap(true);
    consequence->setFixedWidth(340);
    setAccessibleDescription(consequence->text());

    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(8);
    buttons->addStretch();
    const auto addButton = [&](const QString& name, void (QDialog::*answer)()) {
        auto* button = new QPushButton(name);
        button->setFont(fontOfSize(13));
        connect(button, &QPushButton::clicked, this, answer);
        buttons->addWidget(button);
        return button;
    };
    addButton(u"Delete"_s, &QDialog::accept)->setDefault(true);
    addButton(u"Cancel"_s, &QDialog::reject);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(20, 18, 20, 16);
    layout->setSpacing(8);
    layout->addWidget(title);
    layout->addWidget(consequence);
    layout->addSpacing(8);
    layout->addLayout(buttons);

    adjustSize();
    setFixedSize(size());
    roundCorners(*this);
    move(parent->mapToGlobal(parent->rect().center()) - rect().center());
}

void DeletionQuestion::paintEvent(QPaintEvent*) { paintSurface(*this); }
