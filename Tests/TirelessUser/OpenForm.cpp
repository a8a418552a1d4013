#include "OpenForm.h"

#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

QString differences(const Texts& expected, const Texts& seen)
{
    QStringList lines;
    for (auto text = expected.cbegin(); text != expected.cend(); ++text) {
        if (*text != seen[text.key()])
            lines.append(u"%1: expected “%2”, but there is “%3”"_s.arg(text.key(), *text, seen[text.key()]));
    }
    return lines.join(u'\n');
}

// With what somebody has typed in place of what they were given. The rest stays as it is by now.
Texts changed(Texts present, const Texts& given, const Texts& typed)
{
    for (auto text = typed.cbegin(); text != typed.cend(); ++text) {
        if (*text != given[text.key()])
            present[text.key()] = *text;
    }
    return present;
}

// The button that brings back what was typed before.
std::optional<SeenControl> offerIn(const SeenWindow& form)
{
    const auto offer = std::ranges::find_if(form.controls, [](const SeenControl& control) {
        return control.role == SeenControl::button && control.name.startsWith("Bring "_L1);
    });
    return offer == form.controls.end() ? std::nullopt : std::optional(*offer);
}

}

OpenForm::OpenForm(Person& person, const RecordKind& kind, const QString& record)
    : m_person(person), m_kind(kind), m_record(record), m_given(kind.textsOf(record)), m_current(&kind.fields.front())
{
    m_person.waitForWindow(title());
    takeUpWhatWasLeft();
}

QString OpenForm::title() const { return (m_record.isEmpty() ? "New "_L1 : "Edit "_L1) + m_kind.name; }

Texts OpenForm::seen()
{
    const SeenWindow window = m_person.sees();
    Texts texts = m_given;
    for (const RecordField& field : m_kind.fields) {
        if (const SeenControl* const control = window.field(field.name))
            texts[field.name] = control->text;
    }
    return texts;
}

void OpenForm::takeUpWhatWasLeft()
{
    QList<Unfinished>& all = m_person.unfinished;
    const auto isOfThis = [this](const Unfinished& left) { return left.kind == &m_kind && left.record == m_record; };
    const auto latest = std::find_if(all.rbegin(), all.rend(), isOfThis);
    if (latest == all.rend()) {
        if (offerIn(m_person.sees()))
            throw Complaint{u"A form offers what was never left in it"_s};
        return;
    }
    const bool isNew = m_record.isEmpty();
    const auto fitting = std::find_if(all.rbegin(), all.rend(),
        [&](const Unfinished& left) { return isOfThis(left) && !isNew && left.given == m_given; });
    if (fitting == all.rend()) {
        if (!isNew && seen() != m_given)
            throw Complaint{u"What was typed once hides what is newer"_s, differences(m_given, seen())};
        const bool standsThere = changed(m_given, latest->given, latest->typed) == m_given; // somebody else wrote it
        if (m_person.dice.oneIn(2) || standsThere)
            return; // they are here for something else
    }

    const auto left = fitting == all.rend() ? latest : fitting;
    const Texts wanted = changed(m_given, left->given, left->typed);
    bringBack(wanted);
    m_texts = wanted;
    all.erase(std::next(left).base());
}

void OpenForm::bringBack(const Texts& wanted)
{
    m_person.note(u"looks for what they had typed"_s);
    constexpr int mostPresses = 20;
    for (int press = 0; seen() != wanted; ++press) {
        const auto offer = offerIn(m_person.sees());
        if (press == mostPresses || !offer)
            throw Complaint{u"What was left with Escape can’t be had again"_s, differences(wanted, seen())};
        m_person.click(*offer);
        m_person.wait(200);
    }
    m_current = &m_kind.fields.front();
}

void OpenForm::work()
{
    for (int changes = 1 + m_person.dice.below(4); changes > 0; --changes) {
        const RecordField& field = m_person.dice.pick(m_kind.fields);
        if (field.need != RecordField::untouched)
            change(field);
        if (m_person.dice.oneIn(8))
            lookSomethingUp();
        if (m_person.dice.oneIn(8) && !m_record.isEmpty())
            m_record = sync(m_person, {&m_kind, m_record});
    }
}

void OpenForm::lookSomethingUp()
{
    const ApplicationWindow form = ApplicationWindows::active().value();
    m_person.goToLetter();
    const QString words = m_person.dice.anyWord();
    m_person.type(words);
    m_person.expected.letter += words;
    m_person.press(u"alt+space"_s);
    m_person.waitForWindow(u"Dravlin"_s);
    m_person.press(u"escape"_s);
    m_former = u"Letter"_s;
    m_person.waitForWindow(m_former);
    m_person.note(u"chooses the form among all windows"_s);
    ApplicationWindows::activate(form);
    m_person.waitForWindow(title());
}

void OpenForm::goTo(const RecordField& field)
{
    if (&field == m_current)
        return;
    if (field.kind != RecordField::tick && m_person.dice.oneIn(4)) {
        m_person.push(field.name);
    } else {
        for (; m_current < &field; ++m_current)
            m_person.press(u"tab"_s);
        for (; m_current > &field; --m_current)
            m_person.press(u"shift+tab"_s);
    }
    m_current = &field;
}

void OpenForm::change(const RecordField& field)
{
    goTo(field);
    QString& text = m_texts[field.name];
    if (field.kind == RecordField::tick) {
        m_person.press(u"space"_s);
        text = text.isEmpty() ? u"yes"_s : QString();
        return;
    }

    QString before = text;
    if (!text.isEmpty() && (!isAcceptable(field) || m_person.dice.oneIn(4))) {
        m_person.press(u"ctrl+a"_s);
        text.clear();
    } else if (!text.isEmpty() && field.isLong()) {
        m_person.press(u"ctrl+end"_s);
        write(field, u"\n"_s, before);
        before = text;
    } else if (!text.isEmpty()) {
        m_person.press(u"end"_s);
    }

    constexpr QLatin1StringView separators[] = {" "_L1, ", "_L1, "/"_L1}; // by the kinds of short fields
    const bool isFirst = text.isEmpty() || field.isLong();
    const QString word = field.kind == RecordField::address ? m_person.dice.word() : m_person.dice.anyWord();
    const QString words = (isFirst ? field.beginning() : separators[field.kind]) + word;
    if (m_person.dice.oneIn(3))
        paste(field, words, before);
    else
        write(field, words, before);
    if (m_person.dice.oneIn(3))
        takeBack(field);
}

void OpenForm::write(const RecordField& field, const QString& words, const QString& before)
{
    m_person.type(words);
    QString& text = m_texts[field.name];
    QList<Change>& changes = m_changes[field.name];
    // What is typed in one go is one change, also after a pause.
    if (changes.isEmpty() || changes.last().isPaste || text != before)
        changes.append({before, text, false});
    text += words;
}

void OpenForm::paste(const RecordField& field, const QString& words, const QString& before)
{
    using enum ClipboardOwner::Manner;
    // Nobody could paste or record what a slow program hasn't given when the next one copies.
    Texts present = m_texts;
    present[field.name] = before; // it may be selected, to be replaced
    m_person.expect("what is pasted doesn’t appear", [&] { return seen() == present; });
    const qsizetype copies = m_person.expected.copies.size();
    m_person.expect("a copy isn’t recorded", [&] { return m_person.present().copies.size() == copies; });
    m_person.copyText(words, m_person.dice.pick(std::array{honest, busy, slow}));
    m_person.press(u"ctrl+v"_s); // and they go on at once
    QString& text = m_texts[field.name];
    m_changes[field.name].append({before, text, true});
    text += words;
}

// Whether it can be saved.
bool OpenForm::isAcceptable(const RecordField& field) const
{
    const QRegularExpression begins(
        u'^' + field.beginning() + u"\\w"_s, QRegularExpression::UseUnicodePropertiesOption);
    const QStringList lines = m_texts[field.name].split(u'\n', Qt::SkipEmptyParts);
    return field.need != RecordField::required || (!lines.isEmpty() && lines.filter(begins).size() == lines.size());
}

void OpenForm::takeBack(const RecordField& field)
{
    QString& text = m_texts[field.name];
    QList<Change>& changes = m_changes[field.name];
    const Change last = changes.last();
    m_person.write(InputMethod::Script::latin); // what isn't finished can't be taken back
    if (!last.isPaste) // of which a part may stay, so they look first whether it has arrived behind a slow paste
        m_person.expect("what is typed doesn’t appear", [&] { return seen()[field.name] == text; });
    m_person.press(u"ctrl+z"_s);
    QString left;
    const auto isRight = [&] {
        left = seen()[field.name];
        if (left == last.before)
            return true;
        // Of what was typed, any part may go.
        return !last.isPaste && left != text && text.startsWith(left) && left.startsWith(last.stem);
    };
    m_person.expect("Ctrl+Z doesn’t take back the last change alone", isRight,
        [&] { return u"“%1” stood there before “%2”, and now “%3” does."_s.arg(last.before, text, left); });
    text = left;
    if (left == last.before)
        changes.removeLast();
}

void OpenForm::save()
{
    for (const RecordField& field : m_kind.fields) {
        while (!isAcceptable(field))
            change(field);
    }
    const RecordField& last = m_kind.fields.back();
    const int way = m_person.dice.below(3);
    if (way == 0) {
        m_person.push(u"Save"_s);
    } else if (way == 1 && last.kind == RecordField::tick) {
        goTo(last);
        m_person.press(u"enter"_s);
    } else {
        m_person.press(u"ctrl+enter"_s);
    }
    expectToClose();

    for (const RecordField& field : m_kind.fields) {
        Texts without = m_texts;
        without[field.name] = m_given[field.name];
        if (!m_record.isEmpty() && m_kind.lineOf(without) == m_kind.lineOf(m_texts))
            m_texts = without; // such as an empty line between a workflow's steps, which changes none
    }
    const Texts saved = changed(m_kind.textsOf(m_record), m_given, m_texts);
    remember(m_person, {&m_kind, m_record}, m_kind.lineOf(saved));
}

void OpenForm::cancel()
{
    m_person.push(u"Cancel"_s);
    expectToClose();
}

void OpenForm::leave()
{
    m_person.press(u"escape"_s);
    expectToClose();
    keepUnfinished();
}

void OpenForm::pullThePlug()
{
    m_person.wait(2000); // what was typed in the last second may be lost
    m_person.killDravlin();
    m_person.startDravlin();
    keepUnfinished();
}

void OpenForm::keepUnfinished()
{
    if (m_texts != m_given)
        m_person.unfinished.append({&m_kind, m_record, m_given, m_texts});
}

void OpenForm::expectToClose()
{
    m_person.waitForWindow(m_kind.hasOwnWindow() ? u"Workflows"_s : m_former); // and no refusal
}
