#include "Look/DraftRow.h"

#include "Base/SHA256.h"
#include "Base/UUID.h"
#include "Look/Controls.h"
#include "Look/Label.h"
#include "Look/Style/Painting.h"
#include "Look/Windows.h"

#include <QApplication>
#include <QBoxLayout>
#include <QEvent>
#include <QMetaMethod>

using namespace Qt::StringLiterals;
using Drafts::Draft;

DraftRow::DraftRow(const QList<QWidget*>& fields, const Drafts::Record& record)
    : QWidget(fields.first()->parentWidget()), m_fields(fields),
      m_given(texts()), m_draft{record, newLowerCaseUUID(), SHA256::hex(Json::encode(m_given))},
      m_sentence(new Label(Label::Kind::strong)), m_offer(Controls::button(u"Bring It Back"_s, [this] {
          m_fields.first()->setFocus();
          const auto next = nextOne();
          QWidget* const other = next ? formWith(*next) : nullptr;
          if (other) {
              presentWindow(*other);
              window()->close();
          } else if (next) {
              bringBack(*next);
          } else { // another form has saved it meanwhile
              hide();
          }
      }))
{
    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(0, 4, 0, 0);
    row->setSpacing(16);
    row->addWidget(m_sentence, 1);
    row->addWidget(m_offer);
    row->addStrut(Painting::controlHeight); // the fields stand still when the button goes

    const QMetaMethod keep = metaObject()->method(metaObject()->indexOfSlot("keepTyped()"));
    for (QWidget* const field : m_fields)
        connect(field, field->metaObject()->userProperty().notifySignal(), this, keep);

    const QList<Draft> kept = Drafts::kept(record);
    const auto fitting = std::find_if(kept.rbegin(), kept.rend(),
        [&](const Draft& draft) { return !record.id.isEmpty() && draft.given == m_draft.given; });
    if (fitting != kept.rend())
        bringBack(*fitting);
    else
        tell();
    // One Shift+Tab away from the first field, where the keyboard is. Qt doesn't move the first one behind the last.
    setTabOrder(m_fields.first(), m_offer);
    setTabOrder(m_offer, m_fields.first());
    m_fields.first()->setFocus(Qt::TabFocusReason);
}

DraftRow::Texts DraftRow::texts() const
{
    Texts texts;
    for (const QWidget* const field : m_fields)
        texts[field->accessibleName()] = field->metaObject()->userProperty().read(field).toString();
    return texts;
}

void DraftRow::keepTyped()
{
    if (m_isBringingBack || !window()->isVisible()) // an input method may still write into a form that has closed
        return;
    m_draft.typed = texts();
    m_draft.typed.removeIf([this](const auto& text) { return text.value() == m_given[text.key()]; });
    if (m_draft.typed.isEmpty())
        Drafts::forget(m_draft);
    else
        Drafts::keep(m_draft);
}

// The one before what the fields hold, and after the first the last.
std::optional<Draft> DraftRow::nextOne() const
{
    const QList<Draft> kept = Drafts::kept(m_draft.record);
    const auto present = std::ranges::find(kept, m_draft.id, &Draft::id);
    const Draft next = present == kept.begin() ? kept.value(kept.size() - 1) : *(present - 1);
    return kept.isEmpty() || next.id == m_draft.id ? std::nullopt : std::optional(next);
}

void DraftRow::bringBack(const Draft& draft)
{
    m_isBringingBack = true;
    for (QWidget* const field : m_fields) {
        const QString& name = field->accessibleName();
        field->metaObject()->userProperty().write(field, draft.typed.value(name, m_given[name]));
    }
    m_isBringingBack = false;
    m_hasBroughtBack = true;
    m_draft = draft;
    m_offer->setText(u"Bring Back Another"_s);
    tell();
}

QWidget* DraftRow::formWith(const Draft& draft) const
{
    const QWidgetList widgets = QApplication::allWidgets();
    const auto found = std::ranges::find_if(widgets, [&](const QWidget* widget) {
        const auto* const other = qobject_cast<const DraftRow*>(widget);
        return other && other != this && other->window()->isVisible() && other->m_draft.record == draft.record
            && (!draft.record.id.isEmpty() || other->m_draft.typed == draft.typed);
    });
    return found == widgets.end() ? nullptr : (*found)->window();
}

void DraftRow::tell()
{
    const auto next = nextOne();
    m_sentence->setText(m_hasBroughtBack  ? u"This is what you had typed. Cancel throws it away."_s
            : next && formWith(*next)     ? u"Another one that you began is still open."_s
            : m_draft.record.id.isEmpty() ? u"What you typed here last isn't saved."_s
                                          : u"What you typed isn't saved, and this has changed since."_s);
    m_offer->setVisible(next.has_value());
    setVisible(next || m_hasBroughtBack);
}

bool DraftRow::event(QEvent* event)
{
    if (event->type() == QEvent::WindowActivate)
        tell(); // the other one may have closed
    return QWidget::event(event);
}
