#pragma once

#include <QTreeView>

#include <optional>

class Label;

// Rows of plain text below a header, of which one can be selected. What doesn't fit into a cell is in its tooltip.
class Table : public QTreeView {
    Q_OBJECT

public:
    struct Column {
        QString title;
        int width; // the columns share the room in this proportion
    };

    struct Row {
        QString id; // the selection stays with it when the rows change
        QStringList cells;
        std::optional<int> stressedColumn = {}; // not quiet like the others, because something is the matter

        bool operator==(const Row&) const = default;
    };

    // The name is what a screen reader speaks.
    Table(const QString& name, const QList<Column>& columns, const QString& emptySentence);

    void setRows(const QList<Row>& rows);
    void setEmptySentence(const QString& sentence);
    // For a screen reader, while there are rows.
    void setHint(const QString& hint);

    std::optional<int> selectedRow() const;
    void selectRow(int row);

Q_SIGNALS:
    // Also after setRows(), since the row may be another one by then, or have changed.
    void selectedRowChanged();
    void rowDoubleClicked(int row);

protected:
    void focusInEvent(QFocusEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void selectionChanged(const QItemSelection& selected, const QItemSelection& deselected) override;

private:
    class Rows;

    void describe();

    Rows* const m_rows;
    Label* const m_emptySentence;
    QString m_hint;
};
