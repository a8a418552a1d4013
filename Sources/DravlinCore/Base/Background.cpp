#include "Base/Background.h"

#include <QCoreApplication>
#include <QThreadPool>

namespace {

struct Pools {
    QThreadPool computation;
    QThreadPool longWait;

    Pools() { longWait.setMaxThreadCount(64); } // they sleep, and cost no processor
};

Pools& pools()
{
    static Pools pools;
    return pools;
}

void finishWork()
{
    pools().computation.waitForDone();
    pools().longWait.waitForDone();
}

// The application must not go while work could still answer on its thread.
void finishWorkBeforeApplicationEnds() { qAddPostRoutine(finishWork); }
Q_COREAPP_STARTUP_FUNCTION(finishWorkBeforeApplicationEnds)

}

void Background::start(Kind kind, std::function<void()> work)
{
    QThreadPool& pool = kind == Kind::longWait ? pools().longWait : pools().computation;
    pool.start(std::move(work));
}

void Background::answerOnMainThread(std::function<void()> answer)
{
    QMetaObject::invokeMethod(
        QCoreApplication::instance(),
        [answer = std::move(answer)] {
            try {
                answer();
            } catch (const std::exception& error) { // must not cross Qt's event loop
                qWarning("Nothing handled an error of background work: %s", error.what());
            }
        },
        Qt::QueuedConnection);
}
