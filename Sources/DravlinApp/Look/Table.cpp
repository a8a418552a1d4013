#include "Look/Table.h"

#include "Look/Label.h"
#include "Look/Style/Palette.h"

#include <QBoxLayout>
#include <QHeaderView>
#include <QStyledItemDelegate>

namespace {

constexpr int cellHeight = 30;
constexpr int isStressedRole = Qt::UserRole;

class CellDelegate : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex&) const override { return {0, cellHeight}; }

protected:
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override
    {
        QStyledItemDelegate::initStyleOption(option, index);
        if (index.column() == 0)
            option->font.setWeight(QFont::Medium);
        else if (!index.data(isStressedRole).toBool())
            option->palette.setColor(QPalette::Text, option->palette.color(ColorRole::secondText));
        // Every script reads its own way, and still starts below the column's title.
        option->direction = option->text.isRightToLeft() ? Qt::RightToLeft : Qt::LeftToRight;
        option->displayAlignment = Qt::AlignAbsolute | Qt::AlignLeft | Qt::AlignVCenter;
    }
};

}

class Table::Rows : public QAbstractTableModel {
public:
    Rows(const QList<Column>& tableColumns, QObject* table) : QAbstractTableModel(table), columns(tableColumns) { }

    int rowCount(const QModelIndex& parent) const override { return parent.isValid() ? 0 : int(m_rows.size()); }
    int columnCount(const QModelIndex&) const override { return int(columns.size()); }

    QVariant headerData(int section, Qt::Orientation orientation, int role) const override
    {
        return orientation == Qt::Horizontal && role == Qt::DisplayRole ? columns.value(section).title : QVariant();
    }

    QVariant data(const QModelIndex& index, int role) const override
    {
        if (!index.isValid()) // Ctrl+C asks for the current cell, and there may be none
            return {};
        const Row& row = m_rows.at(index.row());
        switch (role) {
        case Qt::DisplayRole: {
            const QString line = row.cells.value(index.column()).simplified();
            return line.isEmpty() ? QVariant() : line; // else Ctrl+C would empty the clipboard
        }
        case Qt::ToolTipRole:
            return row.cells.value(index.column());
        case isStressedRole:
            return row.stressedColumn == index.column();
        default:
            return {};
        }
    }

    const QList<Row>& all() const { return m_rows; }
    void replace(const QList<Row>& rows)
    {
        beginResetModel();
        m_rows = rows;
        endResetModel();
    }

    const QList<Column> columns;

private:
    QList<Row> m_rows;
};

Table::Table(const QString& name, const QList<Column>& columns, const QString& emptySentence)
    : m_rows(new Rows(columns, this)), m_emptySentence(new Label(Label::Kind::quiet, emptySentence))
{
    setAccessibleName(name);
    setModel(m_rows);
    setItemDelegate(new CellDelegate(this));
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setAlternatingRowColors(true);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setMinimumHeight(3 * cellHeight);
    header()->setSectionsMovable(false);
    header()->setSectionResizeMode(QHeaderView::Fixed);

    m_emptySentence->setAlignment(Qt::AlignCenter);
    auto* const middle = new QVBoxLayout(viewport());
    middle->setContentsMargins(40, 0, 40, 0);
    middle->addWidget(m_emptySentence);
    describe();

    connect(
        this, &Table::doubleClicked, this, [this](const QModelIndex& cell) { Q_EMIT rowDoubleClicked(cell.row()); });
}

void Table::setRows(const QList<Row>& rows)
{
    const std::optional<int> selected = selectedRow();
    const auto same = selected ? std::ranges::find(rows, m_rows->all().at(*selected).id, &Row::id) : rows.end();
    m_rows->replace(rows);
    m_emptySentence->setVisible(rows.isEmpty());
    describe();
    if (same != rows.end())
        selectRow(int(same - rows.begin()));
    else
        Q_EMIT selectedRowChanged();
}

void Table::setEmptySentence(const QString& sentence)
{
    m_emptySentence->setText(sentence);
    describe();
}

void Table::setHint(const QString& hint)
{
    m_hint = hint;
    describe();
}

// To a screen reader, a table holds nothing but cells.
void Table::describe() { setAccessibleDescription(m_rows->all().isEmpty() ? m_emptySentence->text() : m_hint); }

std::optional<int> Table::selectedRow() const
{
    const QModelIndexList selected = selectionModel()->selectedRows();
    return selected.isEmpty() ? std::nullopt : std::optional(selected.first().row());
}

void Table::selectRow(int row)
{
    selectionModel()->setCurrentIndex(
        m_rows->index(row, 0), QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
}

void Table::focusInEvent(QFocusEvent* event)
{
    QTreeView::focusInEvent(event);
    // Qt takes the first row for the current one without selecting it, and the Down key would go past it.
    if (!selectedRow())
        selectionModel()->clearCurrentIndex();
}

void Table::resizeEvent(QResizeEvent* event)
{
    QTreeView::resizeEvent(event);
    int whole = 0;
    for (const Column& column : m_rows->columns)
        whole += column.width;
    for (int index = 0; index < m_rows->columns.size(); ++index)
        setColumnWidth(index, viewport()->width() * m_rows->columns[index].width / std::max(1, whole));
}

void Table::selectionChanged(const QItemSelection& selected, const QItemSelection& deselected)
{
    QTreeView::selectionChanged(selected, deselected);
    Q_EMIT selectedRowChanged();
}
