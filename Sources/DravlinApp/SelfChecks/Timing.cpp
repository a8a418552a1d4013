#include "SelfChecks/Timing.h"

#include <QEventLoop>
#include <QTimer>

#include <cmath>
#include <ctime>

namespace {

double indexOf95th(double count, P95Rule rule)
{
    switch (rule) {
    case P95Rule::scaledLastIndex:
        return std::floor((count - 1) * 0.95);
    case P95Rule::truncatedRank:
        return std::floor(count * 0.95);
    case P95Rule::nearestRank:
        return std::ceil(count * 0.95) - 1;
    }
    Q_UNREACHABLE();
}

}

std::chrono::nanoseconds ContinuousClock::now()
{
    timespec time{};
    ::clock_gettime(CLOCK_BOOTTIME, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

double millisecondsOf(const std::function<void()>& work)
{
    const auto start = ContinuousClock::now();
    work();
    return std::chrono::duration<double, std::milli>(ContinuousClock::now() - start).count();
}

QList<double> samplesOf(int count, const std::function<void()>& work, int warmUpCount)
{
    for (int call = 0; call < warmUpCount; ++call)
        work();
    QList<double> samples(count);
    for (double& sample : samples)
        sample = millisecondsOf(work);
    return samples;
}

double percentile95(QList<double> samples, P95Rule rule)
{
    if (samples.isEmpty())
        return 0;
    std::sort(samples.begin(), samples.end());
    return samples[qsizetype(indexOf95th(double(samples.size()), rule))];
}

bool waitUntil(
    const std::function<bool()>& condition, std::chrono::milliseconds patience, std::chrono::milliseconds pollInterval)
{
    const auto deadline = ContinuousClock::now() + patience;
    while (ContinuousClock::now() < deadline) {
        if (condition())
            return true;
        QEventLoop interval;
        QTimer::singleShot(pollInterval, &interval, &QEventLoop::quit);
        interval.exec();
    }
    return false;
}
