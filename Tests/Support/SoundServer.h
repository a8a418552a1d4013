#pragma once

#include "Base/Files.h"
#include "Support/Companion.h"
#include "Support/Programs.h"
#include "Support/Testing.h"

#include <QStandardPaths>

// A sound server of the test's own, in place of the machine's: PulseAudio's, or PipeWire's where that has replaced it.
// All that it plays goes to a loudspeaker called "feed".
class SoundServer {
public:
    SoundServer()
    {
        using namespace Qt::StringLiterals;
        qputenv("PULSE_SERVER", "unix:" + qgetenv("XDG_RUNTIME_DIR") + "/pulse/native");
        if (!QStandardPaths::findExecutable(u"pulseaudio"_s).isEmpty()) {
            process.start(u"pulseaudio"_s,
                {u"-n"_s, u"--daemonize=no"_s, u"--exit-idle-time=-1"_s, u"--use-pid-file=no"_s, u"-L"_s,
                    u"module-native-protocol-unix"_s});
        } else {
            // Else it would take the machine's loudspeakers. Until version 0.5 it reads the first file, then the other.
            const QString settings = QDir::homePath() + "/.config/wireplumber/"_L1;
            const std::pair<QLatin1StringView, QByteArray> files[] = {
                {"main.lua.d/51-apart.lua"_L1, "alsa_monitor.enabled = false\n"},
                {"wireplumber.conf.d/apart.conf"_L1,
                    "wireplumber.profiles = { main = { monitor.alsa = disabled, monitor.bluez = disabled } }\n"}};
            for (const auto& [name, text] : files) {
                Files::createFolder(QFileInfo(settings + name).path());
                Files::write(settings + name, text);
            }
            const QString socket = qEnvironmentVariable("XDG_RUNTIME_DIR") + "/pipewire-0"_L1;
            QFile::remove(socket); // of an earlier test
            m_pipeWire.emplace(u"pipewire"_s, QStringList());
            EXPECT_TRUE(comesTrue([&] { return QFile::exists(socket); }));
            m_sessionManager.emplace(u"wireplumber"_s, QStringList());
            process.start(u"pipewire-pulse"_s, QStringList());
        }
        EXPECT_TRUE(comesTrue([] { return !pactl(u"info"_s).isEmpty(); }));
        pactl(u"load-module module-null-sink sink_name=feed norewinds=1"_s);
        EXPECT_TRUE(comesTrue([] { return pactl(u"get-default-sink"_s).trimmed() == "feed"; }));
    }
    ~SoundServer() { end(); }

    void end()
    {
        process.kill();
        process.waitForFinished();
    }

    static QByteArray pactl(const QString& command) { return outputOf(QStringLiteral("pactl"), command.split(u' ')); }

    QProcess process; // which programs talk to

private:
    std::optional<Companion> m_pipeWire, m_sessionManager;
};
