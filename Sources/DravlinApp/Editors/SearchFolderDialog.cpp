#include "Editors/SearchFolderDialog.h"

#include <QAbstractItemView>
#include <QGridLayout>
#include <QLabel>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

SearchFolderDialog::SearchFolderDialog(QWidget* parent) : FileDialog(parent, u"Add Search Location"_s, u"Add"_s)
{
    setFileMode(Directory);
    setOptions(options() | ShowDirsOnly | ReadOnly);
    for (auto* const list : findChildren<QAbstractItemView*>(QRegularExpression(u"^(list|tree)View$"_s)))
        list->setSelectionMode(QAbstractItemView::ExtendedSelection);

    auto* const message = new QLabel(u"Choose a folder or volume Dravlin may index for fast deep file search."_s);
    if (auto* const grid = qobject_cast<QGridLayout*>(layout()))
        grid->addWidget(message, grid->rowCount(), 0, 1, -1);
}
