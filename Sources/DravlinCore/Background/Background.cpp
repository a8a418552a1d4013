#include "Background/Background.h"

#include <QCoreApplication>
#include <QThreadPool>

#include <atomic>
#include <mutex>
#include <vector>

namespace {

class Workers {
public:
    Workers() { m_longWait.setMaxThreadCount(64); } // they sleep, and cost no processor

    std::shared_ptr<std::stop_source> newInterest()
    {
        const auto interest = std::make_shared<std::stop_source>();
        const std::lock_guard lock(m_mutex);
        std::erase_if(m_interests, [](const auto& known) { return known.expired(); });
        m_interests.push_back(interest);
        return interest;
    }

    std::stop_token quitting() const { return m_quitting.get_token(); }

    void start(Background::Kind kind, std::function<void()> work)
    {
        ++m_unfinished;
        QThreadPool& pool = kind == Background::Kind::longWait ? m_longWait : m_computation;
        pool.start([this, work = std::move(work)] {
            work(); // may start more, which counts before this is done
            if (--m_unfinished == 0)
                m_unfinished.notify_all();
        });
    }

    // The application must not go while work could still answer on its thread.
    void finish()
    {
        m_quitting.request_stop();
        std::vector<std::weak_ptr<std::stop_source>> interests;
        {
            const std::lock_guard lock(m_mutex);
            interests.swap(m_interests);
        }
        for (const auto& known : interests) {
            if (const auto interest = known.lock())
                interest->request_stop();
        }
        while (const int unfinished = m_unfinished)
            m_unfinished.wait(unfinished);
    }

private:
    std::stop_source m_quitting;
    std::mutex m_mutex;
    std::vector<std::weak_ptr<std::stop_source>> m_interests;
    std::atomic<int> m_unfinished = 0;
    QThreadPool m_computation;
    QThreadPool m_longWait;
};

// They are never destroyed. Their threads would end then, and can crash in a library that cleans up at the same time, as
// OpenSSL does at the end of the program.
Workers& workers()
{
    static Workers& workers = *new Workers;
    return workers;
}

void finishBeforeTheApplicationEnds()
{
    qAddPostRoutine([] { workers().finish(); });
}
Q_COREAPP_STARTUP_FUNCTION(finishBeforeTheApplicationEnds)

}

std::stop_token Background::quitting() { return workers().quitting(); }

std::shared_ptr<std::stop_source> Background::Detail::newInterest() { return workers().newInterest(); }

void Background::Detail::start(Kind kind, std::function<void()> work) { workers().start(kind, std::move(work)); }

void Background::Detail::answerOnMainThread(std::function<void()> answer)
{
    auto deliver = [answer = std::move(answer)]() mutable {
        // Qt may keep the emptied function a moment longer on the worker's side.
        const auto once = std::exchange(answer, nullptr);
        try {
            once();
        } catch (const std::exception& error) { // must not cross Qt's event loop
            qWarning("Nothing handled an error of background work: %s", error.what());
        }
    };
    QMetaObject::invokeMethod(QCoreApplication::instance(), std::move(deliver), Qt::QueuedConnection);
}
