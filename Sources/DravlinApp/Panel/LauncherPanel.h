#pragma once

#include <QWidget>

class QLineEdit;

// The launcher's window: a search field on a surface that floats in the middle of the screen.
class LauncherPanel : public QWidget {
public:
    LauncherPanel();

protected:
    void showEvent(QShowEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QLineEdit* m_searchField;
};
