#pragma once

#include "Look/Alert.h"
#include "Look/TextWell.h"
#include "Support/Testing.h"

#include <QAccessible>
#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>

// How tests answer alerts and forms: through their widgets, found by the names that a screen reader speaks. What isn't
// there throws, which fails the test.
//
//     OpenDialog form(u"New Note"_s);
//     form.fill(u"Title"_s, u"Seeds"_s);
//     form.press(u"Save"_s);
class OpenDialog {
public:
    // Waits for the alert or form with that title.
    explicit OpenDialog(const QString& title)
    {
        const auto isThere = [&] {
            const QList<Dialog*> open = all();
            const auto found = std::ranges::find(open, title, &QWidget::accessibleName);
            m_dialog = found == open.end() ? nullptr : *found;
            return !m_dialog.isNull();
        };
        if (!QTest::qWaitFor(isThere, 30'000))
            fail(u"No alert or form is titled", title);
    }

    // Of all that are open at this moment, sorted.
    static QStringList titles()
    {
        QStringList titles;
        for (const Dialog* const dialog : all())
            titles.append(dialog->accessibleName());
        titles.sort();
        return titles;
    }

    bool isOpen() const { return m_dialog && m_dialog->isVisible(); }
    Dialog& window() const
    {
        if (!isOpen())
            fail(u"It has closed:", QStringLiteral("the dialog"));
        return *m_dialog;
    }

    // Below the title.
    QString text() const
    {
        const QList<QLabel*> labels = window().findChildren<QLabel*>();
        const auto title = std::ranges::find(labels, window().accessibleName(), &QLabel::text);
        return title == labels.end() || title + 1 == labels.end() ? QString() : (*(title + 1))->text();
    }
    QStringList buttons() const
    {
        QStringList titles;
        for (QPushButton* const button : window().findChildren<QPushButton*>(Qt::FindDirectChildrenOnly))
            titles.append(spokenName(button));
        return titles;
    }

    // Of a field, a text well or a choice.
    QString value(const QString& label) const
    {
        if (const auto* const field = find<QLineEdit>(label))
            return field->text();
        if (const auto* const choice = find<QComboBox>(label))
            return choice->currentText();
        return control<TextWell>(label).text();
    }
    bool isChecked(const QString& title) const { return control<QCheckBox>(title).isChecked(); }

    // Replaces the text of a field or a text well, or takes that item of a choice.
    void fill(const QString& label, const QString& text) const
    {
        if (find<QLineEdit>(label)) {
            usable<QLineEdit>(label).setText(text);
        } else if (auto* const choice = find<QComboBox>(label)) {
            if (choice->findText(text) < 0)
                fail(u"The choice has no item", text);
            usable<QComboBox>(label).setCurrentText(text);
        } else {
            usable<TextWell>(label).setText(text);
        }
    }

    // A button or a check box.
    void press(const QString& title) const { usable<QAbstractButton>(title).click(); }
    // What the warning of that title says when Save is pressed.
    QString refusal(const QString& title) const
    {
        press(QStringLiteral("Save"));
        const OpenDialog warning(title);
        const QString text = warning.text();
        warning.press(QStringLiteral("OK"));
        return text;
    }
    void cancel() const { QTest::keyClick(&window(), Qt::Key_Escape); }

private:
    [[noreturn]] static void fail(QStringView what, const QString& name)
    {
        throw std::runtime_error(QStringLiteral("%1 “%2”").arg(what, name).toStdString());
    }

    static QList<Dialog*> all()
    {
        QList<Dialog*> open;
        for (QWidget* const window : QApplication::topLevelWidgets()) {
            if (auto* const dialog = qobject_cast<Dialog*>(window); dialog && dialog->isVisible())
                open.append(dialog);
        }
        return open;
    }

    static QString spokenName(QWidget* widget)
    {
        return widget->accessibleName().isEmpty()
            ? QAccessible::queryAccessibleInterface(widget)->text(QAccessible::Name)
            : widget->accessibleName();
    }

    template <typename Control>
    Control* find(const QString& name) const
    {
        for (Control* const control : window().findChildren<Control*>()) {
            if (control->window() == m_dialog && spokenName(control) == name)
                return control;
        }
        return nullptr;
    }

    template <typename Control>
    Control& control(const QString& name) const
    {
        Control* const found = find<Control>(name);
        if (!found)
            fail(u"The dialog has nothing named", name);
        return *found;
    }

    template <typename Control>
    Control& usable(const QString& name) const
    {
        Control& found = control<Control>(name);
        const bool isCovered = std::ranges::any_of(all(), [&](Dialog* other) { return other->parent() == m_dialog; });
        if (!found.isEnabled() || isCovered)
            fail(u"The user couldn't reach", name);
        return found;
    }

    QPointer<Dialog> m_dialog;
};
