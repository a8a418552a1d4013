#pragma once

#include "Look/Dialog.h"

#include <QIcon>
#include <QPointer>

#include <vector>

// A question or a warning.
//
//     m_question = Alert::open(this, {
//         .title = u"Delete Workflow?"_s,
//         .text = u"“%1” will be removed."_s.arg(name),
//         .buttons = {{u"Delete"_s, [this] { remove(); }}, {u"Cancel"_s}},
//     });
//
// Either the action of one button runs or `cancelled` does, after the alert has closed.
class Alert : public Dialog {
    Q_OBJECT

public:
    enum class Kind { warning, question, information };

    struct Button {
        QString title;
        Action action = {}; // without one, the button cancels
    };

    struct Description {
        Kind kind = Kind::warning;
        QString title;
        QString text = {};
        QIcon picture = {}; // in place of the kind's symbol
        QWidget* content = nullptr; // a choice or a text well below the text; the actions can still read it
        std::vector<Button> buttons = {}; // the first is the default; none means "OK"
        Action cancelled = {};
        bool comesLate = false; // leaves the keyboard alone unless the user is still in the owner's window
        bool leavesKeyboard = false; // there too, since they are about something else by now
        Bond bond = Bond::close; // loose for a question that isn't about anything in the owner's window
    };

    // The owner may be hidden, or null. Keep the result to call the question off with reject().
    static QPointer<Alert> open(QWidget* owner, Description description);

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    Alert(QWidget* owner, Description description);
};
