#include "Editors/SearchFolderDialog.h"

#include <QAbstractItemView>
#include <QGridLayout>
#include <QLabel>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

SearchFolderDialog::SearchFolderDialog(QWidget* parent)
    : QFileDialog(parent, u"Add Search Location"_s, QDir::homePath())
{
    setAttribute(Qt::WA_DeleteOnClose);
    setFileMode(Directory);
    // The desktop's own dialogs take one folder only.
    setOptions(DontUseNativeDialog | ShowDirsOnly | ReadOnly);
    setLabelText(Accept, u"Add"_s);
    for (auto* const list : findChildren<QAbstractItemView*>(QRegularExpression(u"^(list|tree)View$"_s)))
        list->setSelectionMode(QAbstractItemView::ExtendedSelection);

    for (auto* const choice : findChildren<QWidget*>(QRegularExpression(u"^fileType(Label|Combo)$"_s)))
        choice->hide(); // among folders there is nothing to choose

    auto* const message = new QLabel(u"Choose a folder or volume Dravlin may index for fast deep file search."_s);
    if (auto* const grid = qobject_cast<QGridLayout*>(layout()))
        grid->addWidget(message, grid->rowCount(), 0, 1, -1);
}
