#pragma once

#include "Background/Background.h"
#include "Look/ItemRow.h"

class QPushButton;

// How the launcher opens from everywhere. Where the desktop keeps Alt+Space for something else, a button takes it.
class LauncherKeyRow final : public ItemRow {
    Q_OBJECT

public:
    explicit LauncherKeyRow(const Description& whenItWorks);

Q_SIGNALS:
    void explained(const QString& explanation);

protected:
    bool event(QEvent* event) override;

private:
    void look();
    void explain(const QString& hindrance);

    const Description m_whenItWorks;
    QPushButton* const m_button;
    bool m_isOutcomeNews = false;
    Background::Task m_looking;
};
