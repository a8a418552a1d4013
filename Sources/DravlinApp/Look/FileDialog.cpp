#include "Look/FileDialog.h"

#include "Background/Background.h"
#include "Look/Label.h"
#include "Look/Pasting.h"
#include "Look/Windows.h"
#include "System/MountedDisks.h"

#include <QAbstractFileIconProvider>
#include <QApplication>
#include <QGridLayout>
#include <QHeaderView>
#include <QLineEdit>
#include <QMessageBox>
#include <QRegularExpression>
#include <QSplitter>
#include <QStyle>
#include <QTreeView>

using namespace Qt::StringLiterals;

namespace {

// Those of the desktop's theme are drawn for its own colours, and vanish where Dravlin alone is dark.
class FileSymbols : public QAbstractFileIconProvider {
public:
    QIcon icon(IconType type) const override { return type == File ? m_file : m_folder; }
    QIcon icon(const QFileInfo& file) const override { return file.isDir() ? m_folder : m_file; }

private:
    const QIcon m_folder = QApplication::style()->standardIcon(QStyle::SP_DirIcon);
    const QIcon m_file = QApplication::style()->standardIcon(QStyle::SP_FileIcon);
};

enum Column { name, size, type, date };

void addAbove(QGridLayout& grid, QWidget* widget)
{
    struct Cell {
        QLayoutItem* item;
        int row, column, rows, columns;
    };
    QList<Cell> cells;
    while (grid.count() > 0) {
        Cell cell;
        grid.getItemPosition(0, &cell.row, &cell.column, &cell.rows, &cell.columns);
        cell.item = grid.takeAt(0);
        cells.append(cell);
    }
    grid.addWidget(widget, 0, 0, 1, -1);
    for (const Cell& cell : cells)
        grid.addItem(cell.item, cell.row + 1, cell.column, cell.rows, cell.columns);
}

}

FileDialog::FileDialog(QWidget* owner, const QString& title, const QString& prompt)
    : QFileDialog(owner ? owner->window() : nullptr, title)
{
    setOption(DontUseNativeDialog);
    static FileSymbols symbols; // the thread that lists folders asks them until the dialog has ended
    setIconProvider(&symbols);
    setDirectory(QDir::homePath());
    setLabelText(Accept, prompt);
    for (auto* const choice : findChildren<QWidget*>(QRegularExpression(u"^fileType(Label|Combo)$"_s)))
        choice->hide(); // there are no kinds to choose from
    auto* const name = findChild<QLineEdit*>(u"fileNameEdit"_s); // which would wait for the program that copied
    pasteInBackground(*name, [name](const QString& text) { name->insert(text); });
    name->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(name, &QWidget::customContextMenuRequested, this,
        [name](const QPoint& position) { showEditMenu(*name, name->mapToGlobal(position)); });
    makeRoom();
    offerVolumes();
    connect(qApp, &QCoreApplication::aboutToQuit, this, [this] { setParent(nullptr); }); // see deleteUnlessHanging
}

// Qt leaves too little room for our font, and would cut every size and date, and the names of the places.
void FileDialog::makeRoom()
{
    resize(QSize(760, 460).boundedTo(roomFor(*this)));
    if (auto* const places = findChild<QSplitter*>())
        places->setSizes({130, 600});
    auto* const list = findChild<QTreeView*>(u"treeView"_s);
    if (!list)
        return;
    list->hideColumn(Column::type); // the name and the symbol tell it
    list->showColumn(Column::size); // Qt remembers it as hidden from a dialog for folders
    list->header()->setStretchLastSection(false);
    list->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    list->header()->setSectionResizeMode(Column::name, QHeaderView::Stretch);
}

void FileDialog::offerVolumes()
{
    const auto look = [](std::stop_token) { return MountedDisks().volumes(); };
    const auto offer = [this](std::future<QStringList> volumes) {
        const QList<QUrl> places = sidebarUrls();
        QList<QUrl> all = places;
        for (const QString& folder : volumes.get())
            all.append(QUrl::fromLocalFile(folder));
        setSidebarUrls(all);
        // Qt keeps the places for the next dialog, and would then ask disks that have gone.
        connect(this, &QDialog::finished, this, [this, places] { setSidebarUrls(places); });
    };
    Background::run(this, Background::Kind::longWait, look, offer).letFinish();
}

void FileDialog::chooseExisting(QWidget* owner, const QString& title, const QString& prompt, const Chosen& chosen)
{
    auto* const dialog = new FileDialog(owner, title, prompt);
    dialog->setFileMode(ExistingFile);
    dialog->setOption(ReadOnly);
    dialog->ask(chosen);
}

void FileDialog::chooseNew(
    QWidget* owner, const QString& title, const QString& prompt, const QString& name, const Chosen& chosen)
{
    auto* const dialog = new FileDialog(owner, title, prompt);
    dialog->setAcceptMode(AcceptSave);
    dialog->selectFile(name);
    dialog->ask(chosen);
}

void FileDialog::chooseFolder(
    QWidget* owner, const QString& title, const QString& prompt, const QString& message, const Chosen& chosen)
{
    auto* const dialog = new FileDialog(owner, title, prompt);
    dialog->offerFolders(message);
    dialog->ask(chosen);
}

void FileDialog::offerFolders(const QString& message)
{
    setFileMode(Directory);
    setOptions(options() | ShowDirsOnly | ReadOnly);
    if (auto* const list = findChild<QTreeView*>(u"treeView"_s))
        list->hideColumn(Column::size); // folders have none
    if (auto* const grid = qobject_cast<QGridLayout*>(layout()))
        addAbove(*grid, new Label(Label::Kind::quiet, message));
}

void FileDialog::ask(const Chosen& chosen)
{
    connect(this, &QDialog::accepted, this, [this, chosen] { chosen(selectedFiles().value(0)); });
    present();
}

void FileDialog::present()
{
    setWindowModality(Qt::WindowModal);
    presentWindow(*this);
}

void FileDialog::done(int result)
{
    if (QWidget* const completions = QApplication::activePopupWidget())
        completions->close(); // while it is open, Qt overlooks which window gets the keyboard
    QFileDialog::done(result);
    // Qt's questions, such as whether to replace a file, wait in an event loop inside this dialog. When the panel hides
    // meanwhile, they must have returned before it goes.
    if (auto* const question = findChild<QMessageBox*>()) {
        connect(question, &QObject::destroyed, this, &FileDialog::deleteUnlessHanging);
        question->reject();
    } else {
        deleteUnlessHanging();
    }
}

// The thread that lists folders never comes back from a disk that is out of reach, and whoever deletes the dialog waits
// for that thread. Then the dialog stays, out of sight.
void FileDialog::deleteUnlessHanging()
{
    setParent(nullptr); // which would delete it
    const auto look = [folders = history() + QStringList(directory().absolutePath())](std::stop_token) {
        MountedDisks disks;
        return std::ranges::all_of(folders, [&](const QString& folder) { return disks.answersForNamesIn(folder); });
    };
    const auto deleteIf = [this](std::future<bool> isWithinReach) {
        if (isWithinReach.get())
            deleteLater();
    };
    Background::run(this, Background::Kind::longWait, look, deleteIf).letFinish();
}
