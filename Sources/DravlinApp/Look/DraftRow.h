#pragma once

#include "Look/Drafts.h"

#include <QWidget>

class Label;
class QPushButton;

// Keeps what somebody types into the fields of a form, and puts back what they had left there. For a new record, and
// for one that has changed since, it only offers to: that could cover what is newer, or mix two records. It is the row
// of the form that tells of all this.
class DraftRow : public QWidget {
    Q_OBJECT

public:
    // The fields hold what the form was given.
    DraftRow(const QList<QWidget*>& fields, const Drafts::Record& record);

    const Drafts::Draft& draft() const { return m_draft; }
    // The other form that is open about the draft's record, or null. Several may be about new ones: then it is the one
    // that holds what the draft does, if only that nothing is typed yet.
    QWidget* formWith(const Drafts::Draft& draft) const;

protected:
    bool event(QEvent* event) override;

private:
    Q_SLOT void keepTyped();
    std::optional<Drafts::Draft> nextOne() const;
    void bringBack(const Drafts::Draft& draft);
    void tell();

    using Texts = QMap<QString, QString>; // by the names of their fields
    Texts texts() const;

    const QList<QWidget*> m_fields;
    const Texts m_given;
    Drafts::Draft m_draft; // what the fields hold now
    bool m_isBringingBack = false, m_hasBroughtBack = false;
    Label* const m_sentence;
    QPushButton* const m_offer;
};
