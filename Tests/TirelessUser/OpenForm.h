#pragma once

#include "Syncing.h"

// A form as somebody works in it. They remember what they have put into each field, and what they were given there.
class OpenForm {
public:
    // The one that comes now: a new record's, or that of the record with this line.
    OpenForm(Person& person, const RecordKind& kind, const QString& record = {});

    // Some changes in some fields. Now and then they look at something else, or a sync changes the same record.
    void work();

    // How it ends.
    void save();
    void cancel();
    void leave(); // with Escape
    void pullThePlug();

private:
    struct Change {
        QString before;
        QString stem; // what typing has left of that
        bool isPaste = false;
    };

    void takeUpWhatWasLeft();
    void bringBack(const Texts& wanted);
    void goTo(const RecordField& field);
    void change(const RecordField& field);
    void write(const RecordField& field, const QString& words, const QString& before);
    void paste(const RecordField& field, const QString& words, const QString& before);
    bool isAcceptable(const RecordField& field) const;
    void takeBack(const RecordField& field);
    void lookSomethingUp();
    void keepUnfinished();
    void expectToClose();
    Texts seen();
    QString title() const;

    Person& m_person;
    const RecordKind& m_kind;
    QString m_record; // as it is by now
    QString m_former = QStringLiteral("Dravlin"); // the window that they came from last
    const Texts m_given;
    Texts m_texts = m_given;
    QMap<QString, QList<Change>> m_changes; // those that Ctrl+Z can take back, by field
    const RecordField* m_current;
};
