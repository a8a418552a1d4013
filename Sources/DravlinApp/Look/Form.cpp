#include "Look/Form.h"

#include "Look/Alert.h"
#include "Look/Label.h"
#include "Look/Spinner.h"
#include "Look/Style/Painting.h"
#include "Look/Windows.h"

#include <QCoreApplication>
#include <QGridLayout>

using namespace Qt::StringLiterals;

namespace {

constexpr int contentWidth = 568;
constexpr int labelWidth = 88;
constexpr int wellHeight = 180;
constexpr int widestTitle = 400; // of a check box

QString inTwoLines(const QString& title, const QFontMetrics& metrics)
{
    qsizetype end = title.size();
    while (end > 0 && metrics.horizontalAdvance(title.first(end)) > widestTitle)
        end = title.lastIndexOf(u' ', end - 1);
    return end > 0 && end < title.size() ? title.first(end) + u'\n' + title.sliced(end + 1) : title;
}

}

struct Form::Reply::Waiting {
    const QPointer<Form> form;
    const std::optional<Drafts::Draft> draft;
    const QPointer<QObject> owner;
    Action cancelled = {}; // where the user has left the form meanwhile

    // Later, since this may be another thread, or the form may be ending and taking its alerts along.
    ~Waiting()
    {
        const auto resume = [waiter = form, owner = owner, cancelled = std::move(cancelled)] {
            if (waiter)
                waiter->showWhetherWaiting();
            if (cancelled && owner)
                cancelled();
        };
        if (QCoreApplication::instance())
            QMetaObject::invokeMethod(QCoreApplication::instance(), resume, Qt::QueuedConnection);
    }
};

void Form::Reply::accept() const
{
    m_waiting->cancelled = {};
    if (m_waiting->form)
        m_waiting->form->answer({});
    if (m_waiting->draft) // with what an input method has written as the form closed
        Drafts::forget(*m_waiting->draft);
}

void Form::Reply::refuse(const QString& title, const QString& text) const
{
    Form* const form = m_waiting->form;
    if (form) {
        form->m_waiting.reset();
        form->showWhetherWaiting();
    }
    // It keeps the reply, so that the next window doesn't come before this one is read.
    Alert::open(form, {.title = title, .text = text, .cancelled = [reply = *this] {}});
}

Form::Form(QWidget* owner, const QString& title, const QString& sentence)
    : Dialog(owner, title, Bond::none), m_spinner(new Spinner(u"Working"_s)), m_header(new QVBoxLayout),
      m_grid(new QGridLayout)
{
    m_spinner->setFixedSize(18, 18);
    buttonRow().insertWidget(0, m_spinner);
    m_spinner->hide();

    m_header->setContentsMargins(0, 0, 0, 12);
    m_header->setSpacing(4);
    m_header->addWidget(new Label(Label::Kind::title, title));
    if (!sentence.isEmpty())
        m_header->addWidget(new Label(Label::Kind::quiet, sentence));
    m_grid->addLayout(m_header, 0, 0, 1, 2);
    m_grid->setHorizontalSpacing(0);
    m_grid->setVerticalSpacing(8);
    m_grid->setColumnStretch(1, 1);
    setContent(m_grid);
}

void Form::addRow(const QString& label, QWidget* control)
{
    const int row = m_grid->rowCount();
    if (!label.isEmpty()) {
        auto* const name = new Label(Label::Kind::small, label);
        name->setWordWrap(false);
        name->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        name->setFixedHeight(Painting::controlHeight);
        m_grid->addWidget(name, row, 0, Qt::AlignTop);
        m_grid->setColumnMinimumWidth(0, labelWidth);
        m_grid->setHorizontalSpacing(10);
    }
    m_grid->addWidget(control, row, 1);
    m_fields.append(control);
}

TextField* Form::addField(const QString& label, const QString& text, const QString& placeholder)
{
    TextField* const field = Controls::field(label.isEmpty() ? placeholder : label, placeholder);
    field->setText(text);
    field->setCursorPosition(0);
    addRow(label, field);
    return field;
}

TextField* Form::addSecureField(const QString& label, const QString& placeholder)
{
    TextField* const field = addField(label, {}, placeholder);
    field->setEchoMode(TextField::Password);
    return field;
}

QComboBox* Form::addChoice(const QString& label, const QStringList& items, int chosen)
{
    QComboBox* const choice = Controls::choice(label, items);
    choice->setCurrentIndex(chosen);
    addRow(label, choice);
    return choice;
}

TextWell* Form::addTextWell(const QString& label, const QString& text, TextWell::Kind kind)
{
    auto* const well = new TextWell(label, kind, text);
    well->setFixedHeight(wellHeight);
    addRow(label, well);
    return well;
}

QCheckBox* Form::addCheckBox(const QString& title, bool isOn)
{
    QCheckBox* const box = Controls::checkBox(title);
    box->setText(inTwoLines(box->text(), box->fontMetrics()));
    box->setAccessibleName(title);
    box->setChecked(isOn);
    addRow({}, box);
    return box;
}

void Form::keepDraft(const Drafts::Record& record)
{
    auto* const draft = new DraftRow(m_fields, record);
    m_header->addWidget(draft);
    m_actions.append(draft);
    m_draft = draft;
}

void Form::cancel()
{
    const bool isThrownAway = m_draft && m_waiting.expired(); // else it may yet be refused
    reject();
    if (isThrownAway)
        Drafts::forget(m_draft->draft());
}

void Form::present(const std::vector<Button>& buttons, Action cancelled)
{
    makeWay();
    if (QWidget* const other = m_draft ? m_draft->formWith(m_draft->draft()) : nullptr) {
        deleteLater();
        return presentWindow(*other);
    }
    for (const Button& button : buttons) {
        if (button.action)
            m_actions.append(addButton(button.title, [this, button] { press(button); }));
        else
            addButton(button.title, [this] { cancel(); });
    }
    const auto leave = [this, cancelled] {
        if (const auto waiting = m_waiting.lock())
            waiting->cancelled = cancelled;
        else if (cancelled)
            cancelled();
    };
    Dialog::present(contentWidth, leave);
    if (auto* const first = qobject_cast<TextField*>(focusWidget()); first && m_draft)
        first->end(false); // Qt has selected all of it, and whoever opens a note and types on would lose its title
}

void Form::press(const Button& button)
{
    {
        const auto draft = m_draft ? std::optional(m_draft->draft()) : std::nullopt;
        const Reply reply(std::shared_ptr<Reply::Waiting>(new Reply::Waiting{this, draft, parent() ? parent() : qApp}));
        m_waiting = reply.m_waiting;
        button.action(reply);
    }
    showWhetherWaiting();
}

void Form::showWhetherWaiting()
{
    const bool isWaiting = !m_waiting.expired();
    if (isWaiting == m_isResting)
        return;
    m_isResting = isWaiting;
    if (isWaiting) {
        m_lastFocus = focusWidget();
        setFocus(); // else it would move on to Cancel, where a second Return would find it
    }
    for (QWidget* const control : m_fields + m_actions)
        control->setEnabled(!isWaiting);
    m_spinner->setVisible(isWaiting);
    if (!isWaiting && m_lastFocus)
        m_lastFocus->setFocus();
}
