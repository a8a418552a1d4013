#include "Look/ItemRow.h"

#include "Look/AccessibleRole.h"
#include "Look/Controls.h"
#include "Look/Label.h"
#include "Look/Style/Palette.h"

#include <QBoxLayout>

using namespace Qt::StringLiterals;

ItemRow::ItemRow(const Description& description)
    : m_title(description.title), m_explanation(description.explanation), m_state(new Label(Label::Kind::quiet))
{
    setAccessibleRole(*this, QAccessible::Grouping); // its name is spoken when somebody comes to its button
    QWidget* const title = description.checkBox ? static_cast<QWidget*>(description.checkBox)
                                                : new Label(Label::Kind::strong, description.title);
    if (description.checkBox)
        description.checkBox->setAccessibleDescription(description.explanation);
    const auto* const label = qobject_cast<QLabel*>(description.atRight);
    describe(label ? label->text() : QString());

    auto* const titleLine = new QHBoxLayout;
    titleLine->addWidget(title, 1, description.checkBox ? Qt::AlignLeft : Qt::Alignment());
    auto* const below = new QVBoxLayout;
    below->setContentsMargins(description.checkBox ? 23 : 0, 0, 0, 0); // flush with the title
    below->addWidget(m_state);
    if (!description.explanation.isEmpty())
        below->addWidget(new Label(Label::Kind::quiet, description.explanation));
    auto* const texts = new QVBoxLayout;
    texts->setSpacing(2);
    texts->addLayout(titleLine);
    texts->addLayout(below);

    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(16);
    if (!description.symbol.isEmpty())
        row->addWidget(Controls::symbol(description.symbol, 22), 0, Qt::AlignTop);
    row->addLayout(texts, 1);
    // Beside a check box it leaves the whole width to the explanation, which is a long one there.
    if (description.atRight)
        (description.checkBox ? titleLine : row)->addWidget(description.atRight, 0, Qt::AlignTop);

    m_state->setFont(fontOfSize(13, QFont::Medium));
    m_state->hide();
}

void ItemRow::describe(const QString& state)
{
    if (!m_title.isEmpty()) // else its check box tells it
        setAccessibleName(m_title + (state.isEmpty() ? state : ", "_L1 + state) + ". "_L1 + m_explanation);
}

void ItemRow::setState(const QString& state)
{
    describe(state);
    m_state->setText(state);
    m_state->setVisible(!state.isEmpty());
}
