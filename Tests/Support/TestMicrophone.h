#pragma once

#include "Support/SoundServer.h"

// Hears the recordings that a test plays.
class TestMicrophone {
public:
    TestMicrophone()
    {
        pactl(QStringLiteral("load-module module-remap-source master=feed.monitor source_name=mic"));
        pactl(QStringLiteral("set-default-source mic"));
        EXPECT_TRUE(comesTrue([] { return pactl(QStringLiteral("get-default-source")).trimmed() == "mic"; }));
    }

    static QByteArray pactl(const QString& command) { return SoundServer::pactl(command); }
    static bool isOpen() { return pactl(QStringLiteral("list source-outputs")).contains("Dravlin"); }

    // One of the recordings with which the speech engine is tested, to its end.
    static void play(const QString& recording)
    {
        using namespace Qt::StringLiterals;
        outputOf(u"paplay"_s,
            {u"--device=feed"_s, u"--raw"_s, u"--rate=16000"_s, u"--channels=1"_s, u"--format=s16le"_s,
                "/usr/share/pocketsphinx/test/data/"_L1 + recording});
    }

    SoundServer server;
};
