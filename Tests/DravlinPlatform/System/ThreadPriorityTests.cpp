#include "System/ThreadPriority.h"

#include "Processes/ChildProgram.h"

#include <gtest/gtest.h>

#include <future>

TEST(ThreadPriorityTests, alsoHoldsForTheProgramsThatTheThreadStarts)
{
    const ChildProgram nice{.program = QStringLiteral("nice"), .timeLimit = std::nullopt};
    const QByteArray usual = nice.run().output;
    const auto lowered = std::async(std::launch::async, [&] {
        lowerThreadPriority();
        return nice.run().output;
    }).share();
    EXPECT_EQ(lowered.get(), "19\n");
    EXPECT_EQ(nice.run().output, usual);
}
