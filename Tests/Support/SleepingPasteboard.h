#pragma once

#include "Pasteboard/Pasteboard.h"

#include <gtest/gtest.h>

#include <functional>
#include <future>

// Whoever waits for a change sleeps until the event, and no longer.
inline void expectSleepUntil(Pasteboard& pasteboard, const std::function<void(std::stop_source&)>& event)
{
    using namespace std::chrono_literals;
    std::stop_source stop;
    const qint64 count = pasteboard.changeCount();
    const auto sleep = std::async(std::launch::async, [&] { pasteboard.awaitChange(count, stop.get_token()); });
    EXPECT_EQ(sleep.wait_for(50ms), std::future_status::timeout);
    event(stop);
    EXPECT_EQ(sleep.wait_for(10s), std::future_status::ready);
    stop.request_stop();
}
