#include "Launcher/Errand.h"

#include "Desktop/Notification.h"
#include "Launcher/UnifiedLauncherModel.h"

#include <QTimer>

using namespace std::chrono_literals;

Errand::Errand(UnifiedLauncherModel& model) : m_model(&model), m_asked(model.occasion())
{
    QMetaObject::invokeMethod(
        &model, [progress = m_progress] { progress->isLate = true; }, Qt::QueuedConnection);
}

void Errand::tell(const QString& sentence) const
{
    if (!m_model->isSeen() && !m_progress->isLate)
        Q_EMIT m_model->showRequested();
    m_model->leaveWord(m_progress->isLate ? m_asked : m_model->occasion(), sentence);
    if (m_model->isSeen()) // else a form may have come in its place
        return;
    const auto notify = [sentence](std::stop_token) { return Notification::show(sentence); };
    const auto takeBack = [model = m_model, sentence](std::future<bool> isShown) {
        if (isShown.get())
            model->takeBackWord(sentence);
    };
    Background::run(m_model, Background::Kind::longWait, notify, takeBack).letFinish();
}

void Errand::mention(const QString& sentence) const
{
    if (m_progress->isAnnounced)
        m_model->leaveWord(m_asked, sentence);
    else
        m_model->setStatusMessage(sentence);
}

void Errand::announce(const QString& sentence) const
{
    m_progress->isAnnounced = true;
    m_model->setStatusMessage(sentence);
}

void Errand::hide() const
{
    if (!isOver())
        Q_EMIT m_model->hideRequested();
}

void Errand::makeWay() const
{
    if (isOver())
        return;
    hide();
    m_progress->isLate = false;
    QTimer::singleShot(400ms, m_model, [progress = m_progress] { progress->isLate = true; });
}

void Errand::goBack() const
{
    if (!isOver())
        Q_EMIT m_model->returnRequested();
}

void Errand::comeBack() const
{
    if (!isOver())
        Q_EMIT m_model->keyboardRequested();
}

bool Errand::leadTo(const QString& prefix) const { return m_model->leadTo(prefix, m_asked); }

bool Errand::present(const QList<UnifiedLauncherResult>& results, const QString& message) const
{
    return m_model->present(m_asked, results, message);
}
