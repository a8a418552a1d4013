#pragma once

#include <QWidget>

#include <functional>
#include <optional>

class QVBoxLayout;
class SpokenLabel;

// A heading, one quiet sentence, and below them whatever is added. Wells, tables and tabs take the spare height. Tab
// goes through it all in the order of adding.
class Section : public QWidget {
public:
    explicit Section(const QString& heading = {}, const QString& sentence = {});

    template <typename Widget>
    Widget* add(Widget* widget)
    {
        place(widget);
        return widget;
    }
    // Side by side. A field or a slider takes the spare width, which else lies between the two groups.
    void addRow(const QList<QWidget*>& atLeft, const QList<QWidget*>& atRight = {});
    // The same behind a right-aligned label.
    void addRow(const QString& label, const QList<QWidget*>& controls);

private:
    void place(QWidget* widget);

    QVBoxLayout* const m_column;
};

// What a page has to say about the last thing that was done. What stands behind a line feed, such as the reason, gets a
// label of its own below.
class StatusLine : public QWidget {
public:
    // Its spinner is named for what goes on.
    explicit StatusLine(const QString& text = {}, const QString& activity = QStringLiteral("Working"));

    QString text() const;
    void say(const QString& text);
    // With a spinner, until the next say().
    void sayWhileWorking(const QString& text);
    // For what may end after the page has closed: says it where it is seen, and answers whether it is.
    std::function<bool(const QString& text)> sayLater();

private:
    QWidget* const m_spinner;
    SpokenLabel* const m_label;
    SpokenLabel* const m_reason;
};

// A tool window. Closing it, also with Escape, only hides it. It is never smaller than what it holds, unless the
// display is.
//
//     Page page({.title = u"Extensions"_s, .heading = u"Extensions"_s, .size = {900, 540}});
//     m_table = page.add(new Table(…));
//     page.addRow({Controls::button(u"Refresh"_s, [this] { refresh(); })});
//     m_status = page.add(new StatusLine);
//     page.present();
class Page : public Section {
    Q_OBJECT

public:
    struct Description {
        QString title; // in the window's frame
        QString heading = {};
        QString sentence = {};
        QSize size;
        std::optional<QSize> minimumSize = {}; // without one, the user can't change the size
    };

    explicit Page(const Description& description);

    // In the middle of the screen, in front, and with the keyboard in that widget or else where it was.
    void present(QWidget* focus = nullptr);

Q_SIGNALS:
    void closed();

protected:
    bool event(QEvent* event) override;

private:
    void fitContent();

    const Description m_description;
};
