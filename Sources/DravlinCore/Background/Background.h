#pragma once

#include <QPointer>

#include <functional>
#include <future>
#include <memory>
#include <stop_token>
#include <type_traits>

// Work off the main thread, with its answer back on it.
//
//     m_search = Background::run(this, Background::Kind::computation,
//         [query](std::stop_token stop) { return index.search(query, stop); },
//         [this](std::future<Matches> matches) { show(matches.get()); });
//
// The answer gets a future that is ready: get() returns what the work returned or throws what it threw. It comes on the
// asker's thread, the main one. There is no answer when the asker has gone or the task was cancelled.
namespace Background {

// Long waits have threads of their own, so that a search never queues behind a slow server.
enum class Kind { computation, longWait };

// Owns the interest in a piece of work: letting go of it, or putting the next one in its place, cancels. The work's
// stop token tells it so; work that never looks at it runs to its end in vain.
class [[nodiscard]] Task {
public:
    Task() = default;
    explicit Task(std::shared_ptr<std::stop_source> interest) : m_interest(std::move(interest)) { }
    Task(Task&&) = default;
    Task& operator=(Task&& next)
    {
        cancel();
        m_interest = std::move(next.m_interest);
        return *this;
    }
    ~Task() { cancel(); }

    void cancel()
    {
        if (m_interest)
            m_interest->request_stop();
    }

    // For work that must be done whatever comes next, such as saving. The application waits for it before it ends.
    void letFinish() { m_interest.reset(); }

private:
    std::shared_ptr<std::stop_source> m_interest;
};

// Stops when the application ends, which waits for all that is let finish: for work that is of no use from then on.
std::stop_token quitting();

namespace Detail {

// Whatever interest is left when the application ends is cancelled.
std::shared_ptr<std::stop_source> newInterest();
void start(Kind kind, std::stop_token stop, std::function<void()> work);
void answerOnMainThread(std::function<void()> answer);

}

template <typename Work, typename Answer>
Task run(QObject* asker, Kind kind, Work work, Answer answer)
{
    using Result = std::invoke_result_t<Work, std::stop_token>;
    struct Job {
        std::packaged_task<Result(std::stop_token)> work;
        Answer answer;
        QPointer<QObject> asker; // looked at on the main thread alone
    };
    auto interest = Detail::newInterest();
    auto job =
        std::make_shared<Job>(std::packaged_task<Result(std::stop_token)>(std::move(work)), std::move(answer), asker);
    const std::stop_token stop = interest->get_token();
    Detail::start(kind, stop, [job = std::move(job), stop]() mutable {
        if (!stop.stop_requested())
            job->work(stop);
        // What the answer holds must end on the main thread, so the job moves there.
        Detail::answerOnMainThread([job = std::move(job), stop] {
            if (job->asker && !stop.stop_requested())
                job->answer(job->work.get_future());
        });
    });
    return Task(std::move(interest));
}

// For work that nobody waits for. Where it throws, the log tells, as for every answer that throws.
template <typename Work>
Task run(QObject* asker, Kind kind, Work work)
{
    return run(asker, kind, std::move(work), [](std::future<void> done) { done.get(); });
}

}
