#include "Settings/LauncherKeyRow.h"

#include "Desktop/LauncherKey.h"
#include "Look/Controls.h"
#include "Wayland/WaylandDesktop.h"

#include <QEvent>
#include <QLayout>

using namespace Qt::StringLiterals;

LauncherKeyRow::LauncherKeyRow(const Description& whenItWorks)
    : ItemRow(whenItWorks), m_whenItWorks(whenItWorks),
      m_button(Controls::button(u"Use Alt+Space"_s, [] { LauncherKey::shared().take(); }))
{
    m_button->hide();
    layout()->addWidget(m_button);
    layout()->setAlignment(m_button, Qt::AlignTop);
    connect(&LauncherKey::shared(), &LauncherKey::settled, this, [this] {
        m_isOutcomeNews = true;
        look();
    });
}

bool LauncherKeyRow::event(QEvent* event)
{
    // Whoever comes back from the desktop's settings may have freed the key there.
    if (event->type() == QEvent::Show || event->type() == QEvent::WindowActivate) {
        if (!isWaylandDesktop())
            Q_EMIT LauncherKey::shared().perhapsFree();
        look();
    }
    return ItemRow::event(event);
}

void LauncherKeyRow::look()
{
    const auto ask = [](std::stop_token) { return LauncherKey::hindrance(std::chrono::seconds(1)); };
    const auto tell = [this](std::future<QString> hindrance) { explain(hindrance.get()); };
    m_looking = Background::run(this, Background::Kind::longWait, ask, tell);
}

// A key that doesn't work isn't promised.
void LauncherKeyRow::explain(const QString& hindrance)
{
    const bool isOutcomeNews = std::exchange(m_isOutcomeNews, false);
    const bool canBeTaken = !hindrance.isEmpty() && LauncherKey::canBeTaken();
    const QString explanation = hindrance.isEmpty() ? m_whenItWorks.explanation
        : isOutcomeNews ? u"Another program still has Alt+Space. Free it there, then try again."_s
                        : hindrance;
    setExplanation(explanation);
    Q_EMIT explained(explanation);
    if (isOutcomeNews && window()->focusWidget() == m_button)
        setFocus(); // so that a screen reader tells what has come of it
    m_button->setVisible(canBeTaken);
    if (m_whenItWorks.atRight) {
        m_whenItWorks.atRight->setVisible(!canBeTaken);
        setFocusPolicy(canBeTaken ? Qt::NoFocus : Qt::TabFocus); // the key cap shows the focus
    }
}
