#include "Editors/FileDialog.h"

#include <QAbstractFileIconProvider>
#include <QApplication>
#include <QMessageBox>
#include <QRegularExpression>
#include <QStyle>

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

}

FileDialog::FileDialog(QWidget* owner, const QString& title, const QString& prompt) : QFileDialog(owner, title)
{
    setOption(DontUseNativeDialog);
    static FileSymbols symbols; // the thread that lists folders asks them until the dialog has ended
    setIconProvider(&symbols);
    setDirectory(QDir::homePath());
    setLabelText(Accept, prompt);
    for (auto* const choice : findChildren<QWidget*>(QRegularExpression(u"^fileType(Label|Combo)$"_s)))
        choice->hide(); // there are no kinds to choose from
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

void FileDialog::ask(const Chosen& chosen)
{
    connect(this, &QDialog::accepted, this, [this, chosen] { chosen(selectedFiles().value(0)); });
    open();
}

void FileDialog::done(int result)
{
    QFileDialog::done(result);
    // Qt's questions, such as whether to replace a file, wait in an event loop inside this dialog. When the panel hides
    // meanwhile, they must have returned before it goes.
    if (auto* const question = findChild<QMessageBox*>()) {
        connect(question, &QObject::destroyed, this, &QObject::deleteLater);
        question->reject();
    } else {
        deleteLater();
    }
}
