#pragma once

#include <QWidget>

class Label;
class QCheckBox;

// One setting, permission, shortcut or feature, with its explanation below it.
class ItemRow : public QWidget {
public:
    struct Description {
        QString symbol = {};
        QString title = {};
        QCheckBox* checkBox = nullptr; // in place of symbol and title
        QString explanation = {};
        QString stateName = {}; // what a screen reader calls the state
        QWidget* atRight = nullptr; // a button, a key cap, a choice or a label
    };

    explicit ItemRow(const Description& description);

    // How the item stands now, in a line below its title.
    void setState(const QString& state);
    void setExplanation(const QString& explanation);

private:
    void describe();

    const QString m_title;
    QString m_standing; // also what a label at the right says
    Label* const m_state;
    Label* const m_explanation;
};
