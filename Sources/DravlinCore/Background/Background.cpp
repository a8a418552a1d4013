#include "Background/Background.h"

#include <QCoreApplication>
#include <QThreadPool>

#include <condition_variable>
#include <list>
#include <mutex>
#include <vector>

namespace {

struct Piece {
    const std::stop_token stop;
    const std::function<void()> work;
    std::once_flag once = {};
};

class Workers {
public:
    Workers()
    {
        // However few processors there are, a source of the launcher that waits for a disk holds up no other.
        m_computation.setMaxThreadCount(std::max(QThread::idealThreadCount(), 16));
        m_longWait.setMaxThreadCount(64); // they sleep, and cost no processor
    }

    std::shared_ptr<std::stop_source> newInterest()
    {
        const auto interest = std::make_shared<std::stop_source>();
        const std::lock_guard lock(m_mutex);
        std::erase_if(m_interests, [](const auto& known) { return known.expired(); });
        m_interests.push_back(interest);
        return interest;
    }

    std::stop_token quitting() const { return m_quitting.get_token(); }

    void start(Background::Kind kind, std::stop_token stop, std::function<void()> work)
    {
        const auto piece = std::make_shared<Piece>(std::move(stop), std::move(work));
        std::unique_lock lock(m_mutex);
        m_unfinished.push_back(piece);
        lock.unlock();
        QThreadPool& pool = kind == Background::Kind::longWait ? m_longWait : m_computation;
        pool.start([this, piece] { perform(piece); });
    }

    // The application must not go while work could still answer on its thread. But it doesn't wait for good for what
    // nobody wants to know any more.
    void finish()
    {
        constexpr std::chrono::seconds patience(1);
        m_quitting.request_stop();
        std::unique_lock lock(m_mutex);
        const auto interests = std::exchange(m_interests, {});
        lock.unlock();
        for (const auto& known : interests) {
            if (const auto interest = known.lock())
                interest->request_stop();
        }
        lock.lock();
        m_finished.wait_for(lock, patience, [this] { return m_unfinished.empty(); });
        const auto mayStay = [](const auto& piece) { return piece->stop.stop_requested(); };
        const auto left = m_unfinished;
        lock.unlock();
        for (const auto& piece : left) { // of which Qt forgot those for which the system allowed no new thread
            if (!mayStay(piece))
                perform(piece);
        }
        lock.lock();
        m_finished.wait(lock, [&] { return std::ranges::all_of(m_unfinished, mayStay); });
    }

private:
    // Whoever comes second waits for the first.
    void perform(const std::shared_ptr<Piece>& piece)
    {
        std::call_once(piece->once, piece->work); // may start more, which counts before this is done
        const std::lock_guard lock(m_mutex);
        m_unfinished.remove(piece);
        m_finished.notify_all();
    }

    std::stop_source m_quitting;
    std::mutex m_mutex;
    std::vector<std::weak_ptr<std::stop_source>> m_interests;
    std::list<std::shared_ptr<Piece>> m_unfinished;
    std::condition_variable m_finished;
    QThreadPool m_computation;
    QThreadPool m_longWait;
};

// They are never destroyed. Their threads would end then, and can crash in a library that cleans up at the same time,
// as OpenSSL does at the end of the program.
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

void Background::Detail::start(Kind kind, std::stop_token stop, std::function<void()> work)
{
    workers().start(kind, std::move(stop), std::move(work));
}

void Background::Detail::answerOnMainThread(std::function<void()> answer)
{
    if (!QCoreApplication::instance()) { // it didn't wait, and what the answer holds must not end on this thread
        std::ignore = new std::function<void()>(std::move(answer));
        return;
    }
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
