#pragma once

#include <QLabel>

// A text to read. It is never taken for markup, each paragraph runs in the direction of its own script, and a word
// that is longer than the line, such as a path, is broken and not cut off.
class Label : public QLabel {
public:
    enum class Kind {
        heading, // of a page
        title, // of an alert, a form or a section
        strong, // the name of an item
        plain,
        quiet, // a sentence that explains
        small, // a status, a footnote, the name of a field
    };

    explicit Label(Kind kind, const QString& text = {});

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;
    int heightForWidth(int width) const override;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QSize layOut(int width, QPainter* painter = nullptr) const;
};

// For menus, tabs and buttons, where Qt would take "&" for the mark of a shortcut and a tab for the start of a column.
QString verbatim(const QString& text);
