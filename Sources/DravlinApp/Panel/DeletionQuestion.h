#pragma once

#include <QDialog>

// Asks before a clipboard item goes for good. Accepted means: delete it.
class DeletionQuestion : public QDialog {
public:
    explicit DeletionQuestion(QWidget* parent);

protected:
    void paintEvent(QPaintEvent* event) override;
};
