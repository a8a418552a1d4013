#pragma once

#include "Support/Programs.h"

// A sound server of the test's own, in place of the machine's. Its microphone hears the recordings that a test plays.
class TestMicrophone {
public:
    TestMicrophone()
    {
        using namespace Qt::StringLiterals;
        qputenv("PULSE_SERVER", "unix:" + qgetenv("XDG_RUNTIME_DIR") + "/pulse/native");
        server.start(u"pulseaudio"_s,
            {u"-n"_s, u"--daemonize=no"_s, u"--exit-idle-time=-1"_s, u"--use-pid-file=no"_s, u"-L"_s,
                u"module-native-protocol-unix"_s, u"-L"_s, u"module-null-sink sink_name=feed norewinds=1"_s, u"-L"_s,
                u"module-remap-source master=feed.monitor source_name=mic"_s});
        EXPECT_TRUE(comesTrue([] { return !pactl(u"info"_s).isEmpty(); }));
    }
    ~TestMicrophone()
    {
        server.kill();
        server.waitForFinished();
    }

    static QByteArray pactl(const QString& command) { return outputOf(QStringLiteral("pactl"), command.split(u' ')); }
    static bool isOpen() { return pactl(QStringLiteral("list source-outputs")).contains("Dravlin"); }

    // One of the recordings with which the speech engine is tested, to its end.
    static void play(const QString& recording)
    {
        using namespace Qt::StringLiterals;
        outputOf(u"paplay"_s,
            {u"--device=feed"_s, u"--raw"_s, u"--rate=16000"_s, u"--channels=1"_s, u"--format=s16le"_s,
                "/usr/share/pocketsphinx/test/data/"_L1 + recording});
    }

    QProcess server;
};
