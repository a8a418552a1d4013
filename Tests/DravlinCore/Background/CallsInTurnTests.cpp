#include "Background/CallsInTurn.h"

#include "Support/Testing.h"

using namespace std::chrono_literals;

TEST(CallsInTurnTests, waitForEachOther)
{
    CallsInTurn calls(1s); // for each of them, not for all
    std::atomic<int> atOnce = 0;
    const auto call = [&] {
        const int others = atOnce++;
        std::this_thread::sleep_for(60ms);
        --atOnce;
        return others;
    };
    std::vector<std::jthread> callers;
    for (int caller = 0; caller < 20; ++caller)
        callers.emplace_back([&] { EXPECT_EQ(calls.outcome(call)->get(), 0); });
    callers.clear();

    // Nothing but a call that is still out holds up the next.
    const auto kept = calls.outcome([] { throw std::bad_alloc(); });
    std::stop_source stopped;
    stopped.request_stop();
    EXPECT_FALSE(calls.outcome([] {}, stopped.get_token()));
    EXPECT_TRUE(calls.outcome([] {}));
}

TEST(CallsInTurnTests, giveUpOnOneThatHangsUntilItReturns)
{
    CallsInTurn calls(20ms);
    std::promise<void> end;
    EXPECT_FALSE(calls.outcome([ended = end.get_future().share()] { ended.wait(); }));
    const auto isCalled = std::make_shared<std::atomic<bool>>(false);
    const auto call = [isCalled] { *isCalled = true; };
    EXPECT_FALSE(calls.outcome(call));
    EXPECT_FALSE(*isCalled);
    end.set_value();
    while (!*isCalled)
        calls.outcome(call);
}
