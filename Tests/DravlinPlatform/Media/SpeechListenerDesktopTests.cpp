#include "Media/SpeechListener.h"

#include "Support/TestMicrophone.h"
#include "Support/Testing.h"

#include <QDir>

#include <csignal>
#include <future>
#include <mutex>
#include <sysexits.h>

using namespace Qt::StringLiterals;

namespace {

const QString goForward = u"goforward.raw"_s; // "go forward ten meters"

class SpeechListenerDesktopTests : public testing::Test {
protected:
    void start()
    {
        m_end = std::async(std::launch::async, [this] {
            const auto note = [this](const QString& text) {
                const std::lock_guard lock(m_mutex);
                m_heard.append(text);
            };
            return listener.listen(u"en_US"_s, note, finish.get_token(), abandon.get_token());
        });
    }

    bool hears(const QString& text)
    {
        return comesTrue([&] { return heard().contains(text); });
    }
    QStringList heard()
    {
        const std::lock_guard lock(m_mutex);
        return m_heard;
    }
    std::optional<int> failure() { return m_end.get(); }

    TestMicrophone microphone;
    SpeechListener listener{.program = qEnvironmentVariable("DRAVLIN_PROGRAMS") + "/DravlinListener"_L1};
    std::stop_source finish, abandon;

private:
    std::mutex m_mutex;
    QStringList m_heard;
    std::future<std::optional<int>> m_end;
};

}

TEST_F(SpeechListenerDesktopTests, knowsWhatThereIsWithoutListening)
{
    EXPECT_EQ(listener.localeIDs(), QStringList(u"en_US"_s));
    EXPECT_TRUE(listener.hasMicrophone());
    EXPECT_FALSE(microphone.isOpen());

    // What the loudspeakers play is all that is left to record.
    microphone.pactl(u"unload-module module-remap-source"_s);
    EXPECT_FALSE(listener.hasMicrophone());
    microphone.server.end();
    EXPECT_FALSE(listener.hasMicrophone());

    listener.models = QDir::homePath();
    EXPECT_EQ(listener.localeIDs(), QStringList());
}

TEST_F(SpeechListenerDesktopTests, writesDownAPhraseAfterItsPauseAndTheRestAfterTheStop)
{
    start();
    ASSERT_TRUE(hears({}));
    microphone.play(goForward);
    ASSERT_TRUE(hears(u"go forward ten meters"_s));
    EXPECT_EQ(heard().size(), 2) << "guesses at so few words aren't to be trusted";
    microphone.play(goForward);
    EXPECT_TRUE(microphone.isOpen());
    finish.request_stop();
    EXPECT_EQ(failure(), std::nullopt);
    EXPECT_EQ(heard().last(), u"go forward ten meters go forward ten meters"_s);
    EXPECT_TRUE(comesTrue([this] { return !microphone.isOpen(); }));
}

TEST_F(SpeechListenerDesktopTests, stopsWhileTheSoundServerHangs)
{
    start();
    ASSERT_TRUE(hears({}));
    ::kill(pid_t(microphone.server.process.processId()), SIGSTOP);
    finish.request_stop();
    EXPECT_EQ(failure(), std::nullopt);
}

TEST_F(SpeechListenerDesktopTests, failsWithoutSoundButKeepsWhatWasSaid)
{
    start();
    ASSERT_TRUE(hears({}));
    microphone.play(goForward);
    ::kill(pid_t(microphone.server.process.processId()), SIGSTOP);
    EXPECT_EQ(failure(), EX_IOERR);
    EXPECT_EQ(heard().last(), u"go forward ten meters"_s);

    microphone.server.end();
    start();
    EXPECT_EQ(failure(), EX_IOERR);
}

TEST_F(SpeechListenerDesktopTests, endsWithItsMicrophoneInPlaceOfRecordingTheLoudspeakers)
{
    start();
    ASSERT_TRUE(hears({}));
    microphone.pactl(u"unload-module module-remap-source"_s);
    EXPECT_EQ(failure(), EX_IOERR);
}

TEST_F(SpeechListenerDesktopTests, survivesADamagedModel)
{
    const QDir installed(listener.models + "/en-us"_L1), damaged(QDir::home().filePath(u"en-us"_s));
    ASSERT_TRUE(QDir().mkpath(damaged.filePath(u"en-us"_s)));
    for (const QString& name : {u"en-us.lm.bin"_s, u"cmudict-en-us.dict"_s, u"en-us/means"_s, u"en-us/mdef"_s})
        ASSERT_TRUE(QFile::copy(installed.filePath(name), damaged.filePath(name)));
    ASSERT_TRUE(QFile::resize(damaged.filePath(u"en-us/mdef"_s), 1'000'000));
    listener.models = QDir::homePath();
    start();
    EXPECT_NE(failure(), std::nullopt);
}
