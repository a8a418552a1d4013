#pragma once

#include <QFileDialog>

// Asks for files or folders, from the home folder on. It is Qt's own dialog, which stays above the panel and has our
// colours. Deletes itself when it has closed.
class FileDialog : public QFileDialog {
public:
    // The prompt is the title of the default button.
    FileDialog(QWidget* owner, const QString& title, const QString& prompt);

    // Each opens one. The answer comes only when a file was chosen.
    using Chosen = std::function<void(const QString& path)>;
    static void chooseExisting(QWidget* owner, const QString& title, const QString& prompt, const Chosen& chosen);
    static void chooseNew(
        QWidget* owner, const QString& title, const QString& prompt, const QString& name, const Chosen& chosen);

    // The message above the list tells what for.
    static void chooseFolder(
        QWidget* owner, const QString& title, const QString& prompt, const QString& message, const Chosen& chosen);

    void done(int result) override;

protected:
    void offerFolders(const QString& message);
    void present(); // in place of open(), which leaves the keyboard to the window manager afterwards

private:
    void makeRoom();
    void offerVolumes();
    void deleteUnlessHanging();
    void ask(const Chosen& chosen);
};
