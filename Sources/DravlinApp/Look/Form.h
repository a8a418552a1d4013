#pragma once

#include "Look/Controls.h"
#include "Look/Dialog.h"
#include "Look/DraftRow.h"
#include "Look/TextWell.h"

#include <QPointer>

#include <memory>
#include <vector>

class QGridLayout;
class QVBoxLayout;

// Labelled fields, which stay as they were typed until somebody accepts them or the user cancels.
//
//     auto* const form = new Form(owner, u"New Note"_s, u"Notes stay local."_s);
//     const TextField* const title = form->addField(u"Title"_s, note.title);
//     const auto save = [=](const Form::Reply& reply) {
//         if (title->text().isEmpty())
//             return reply.refuse(u"Cannot Save Note"_s, u"A note title is required."_s);
//         store(title->text(), [reply] { reply.accept(); });
//     };
//     form->present({{u"Save"_s, save}, {u"Cancel"_s}});
//
// Read the fields in the button's action: by the time that a store answers, the user may have cancelled.
class Form : public Dialog {
    Q_OBJECT

public:
    // The answer to one press of a button, at once or later, on the main thread. Until then the form shows that work
    // goes on and can only be cancelled. When the last copy ends without an answer, it is the user's again.
    class Reply {
    public:
        // Closes the form.
        void accept() const;
        // Warns over the form, or by itself if the form has gone meanwhile.
        void refuse(const QString& title, const QString& text) const;

    private:
        friend Form;
        struct Waiting;
        explicit Reply(std::shared_ptr<Waiting> waiting) : m_waiting(std::move(waiting)) { }

        std::shared_ptr<Waiting> m_waiting;
    };

    struct Button {
        QString title;
        std::function<void(const Reply&)> action = {}; // without one, the button cancels
    };

    // The owner may be hidden, or null.
    Form(QWidget* owner, const QString& title, const QString& sentence);

    // The first one gets the keyboard. A form of one field needs no label: its placeholder is then its name.
    TextField* addField(const QString& label, const QString& text = {}, const QString& placeholder = {});
    TextField* addSecureField(const QString& label, const QString& placeholder = {});
    QComboBox* addChoice(const QString& label, const QStringList& items, int chosen = 0);
    TextWell* addTextWell(
        const QString& label, const QString& text = {}, TextWell::Kind kind = TextWell::Kind::editable);
    QCheckBox* addCheckBox(const QString& title, bool isOn);

    // For somebody's own words, and never for a secret. Escape, the close box and quitting then only leave the form:
    // the next one about that record has what was typed, until it is saved or cancelled. Call it when the fields are
    // there.
    void keepDraft(const Drafts::Record& record);

    // The first button is the default. A form that the user leaves while a reply is awaited counts as cancelled once
    // that has come, and not at all if it accepts. By then the fields have gone.
    // Where a form about the same record is open, that one comes instead: of two, each would overwrite the other.
    void present(const std::vector<Button>& buttons, Action cancelled = {});

private:
    void addRow(const QString& label, QWidget* control);
    void cancel();
    void press(const Button& button);
    void showWhetherWaiting();

    QWidget* const m_spinner;
    QVBoxLayout* const m_header;
    QGridLayout* const m_grid;
    QList<QWidget*> m_fields, m_actions; // rest while a reply is awaited
    bool m_isResting = false;
    QPointer<QWidget> m_lastFocus;
    std::weak_ptr<Reply::Waiting> m_waiting;
    const DraftRow* m_draft = nullptr; // if it keeps one
};
