#include "Background/BoundedStream.h"

#include "Support/Testing.h"

#include <QThread>

#include <thread>
#include <vector>

TEST(BoundedStreamTests, dropsTheOldestEntry)
{
    using Stream = BoundedStream<int>;
    Stream stream(2);
    EXPECT_EQ(stream.send(1), Stream::Sent::kept);
    EXPECT_EQ(stream.send(2), Stream::Sent::kept);
    EXPECT_EQ(stream.send(3), Stream::Sent::droppedOldest);
    EXPECT_EQ(stream.next({}), 2);
    stream.end();
    EXPECT_EQ(stream.send(4), Stream::Sent::streamEnded);
    EXPECT_EQ(stream.next({}), 3);
    EXPECT_EQ(stream.next({}), std::nullopt);
}

TEST(BoundedStreamTests, wakesItsReader)
{
    BoundedStream<int> stream(8);
    std::vector<int> received;
    std::jthread reader([&](std::stop_token stop) {
        while (const auto entry = stream.next(stop))
            received.push_back(*entry);
    });
    stream.send(1);
    QThread::msleep(5);
    stream.send(2);
    stream.end();
    reader.join();
    EXPECT_EQ(received, std::vector({1, 2}));

    BoundedStream<int> silent(1);
    std::jthread waiting([&](std::stop_token stop) { EXPECT_EQ(silent.next(stop), std::nullopt); });
    waiting.request_stop();
    waiting.join();
    EXPECT_EQ(silent.send(1), BoundedStream<int>::Sent::streamEnded) << "nobody reads any more";
}
