#pragma once

#include "Desktop/ApplicationWindows.h"
#include "DravlinApp/Viewer.h"

#include <QCoreApplication>
#include <QStandardPaths>

// Another program as Flatpak runs it, with the identifier org.example.Boxed. Its window is the active one.
class SandboxedProgram {
public:
    SandboxedProgram()
    {
        using namespace Qt::StringLiterals;
        const QString information = QDir::homePath() + "/information"_L1;
        const QString instance =
            QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + "/.flatpak/7/bwrapinfo.json"_L1;
        writeFile(information, "[Application]\nname=org.example.Boxed\n[Instance]\ninstance-id=7\n");
        writeFile(instance, {});
        QDir().mkpath(hiddenFolder());
        QStringList arguments = {u"-c"_s, u"exec bwrap --info-fd 3 \"$@\" 3>\"$0\""_s, instance, u"--unshare-pid"_s,
            u"--die-with-parent"_s, u"--ro-bind"_s, information, u"/.flatpak-info"_s};
        for (const QString& folder : QDir(u"/"_s).entryList(QDir::Dirs | QDir::NoDotAndDotDot))
            arguments += {u"--dev-bind"_s, u'/' + folder, u'/' + folder};
        arguments += {u"--tmpfs"_s, hiddenFolder(), QCoreApplication::applicationFilePath(),
            u"--gtest_also_run_disabled_tests"_s, u"--gtest_filter=OtherProgramOfDesktopTests.*"_s};

        const auto before = ApplicationWindows::active();
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_process.start(u"sh"_s, arguments);
        EXPECT_TRUE(comesTrue([&] {
            const auto active = ApplicationWindows::active();
            return !isRunning() || (active && active->id != before.value_or(ApplicationWindow()).id);
        }));
    }
    ~SandboxedProgram()
    {
        m_process.kill();
        m_process.waitForFinished();
    }

    bool isRunning() const { return m_process.state() != QProcess::NotRunning; } // some machines allow no sandbox
    // It doesn't see what is in there.
    static QString hiddenFolder() { return QDir::homePath() + QStringLiteral("/hidden"); }

private:
    QProcess m_process;
};
