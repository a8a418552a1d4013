#include "Look/ItemRow.h"

#include "Look/AccessibleRole.h"
#include "Look/Controls.h"
#include "Look/Label.h"
#include "Look/Style/Palette.h"

#include <QBoxLayout>

using namespace Qt::StringLiterals;

ItemRow::ItemRow(const Description& description)
    : m_title(description.title), m_state(new Label(Label::Kind::quiet)), m_explanation(new Label(Label::Kind::quiet))
{
    setAccessibleRole(*this, QAccessible::Grouping); // its name is spoken when somebody comes to its button
    QWidget* const title = description.checkBox ? static_cast<QWidget*>(description.checkBox)
                                                : new Label(Label::Kind::strong, description.title);
    if (description.checkBox)
        description.checkBox->setAccessibleDescription(description.explanation);
    if (const auto* const label = qobject_cast<QLabel*>(description.atRight))
        m_standing = label->text();

    auto* const titleLine = new QHBoxLayout;
    titleLine->addWidget(title, 1, description.checkBox ? Qt::AlignLeft : Qt::Alignment());
    auto* const below = new QVBoxLayout;
    below->setContentsMargins(description.checkBox ? 23 : 0, 0, 0, 0); // flush with the title
    below->addWidget(description.stateName.isEmpty() ? m_state : Controls::named(description.stateName, {m_state}));
    below->addWidget(m_explanation);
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
    setExplanation(description.explanation);
}

void ItemRow::describe()
{
    if (m_title.isEmpty())
        return; // its check box tells it
    const QString standing = m_standing.isEmpty() ? QString() : ", "_L1 + m_standing;
    setAccessibleName(m_title + standing + ". "_L1 + m_explanation->text());
}

void ItemRow::setState(const QString& state)
{
    m_standing = state;
    m_state->setText(state);
    m_state->setVisible(!state.isEmpty());
    describe();
}

void ItemRow::setExplanation(const QString& explanation)
{
    m_explanation->setText(explanation);
    m_explanation->setHidden(explanation.isEmpty());
    describe();
}
