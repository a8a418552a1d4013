#pragma once

#include <QCoreApplication>
#include <QProcess>

#include <gtest/gtest.h>

// Makes a Wayland desktop of this one. Its X server stands in for XWayland, to which this compositor hands nothing.
class RunningCompositor {
public:
    // As the compositor calls what programs can do there.
    explicit RunningCompositor(const QString& protocol = QStringLiteral("zwlr_data_control_manager_v1"))
    {
        m_program.start(QCoreApplication::applicationDirPath() + QStringLiteral("/Compositor"), {protocol});
        EXPECT_TRUE(m_program.waitForReadyRead());
        qputenv("WAYLAND_DISPLAY", m_program.readAllStandardOutput());
    }
    ~RunningCompositor() { end(); }

    void end()
    {
        m_program.kill();
        m_program.waitForFinished();
        qunsetenv("WAYLAND_DISPLAY");
    }

    // That a program has pressed and let go, one change a line.
    QByteArray keys()
    {
        m_keys += m_program.readAllStandardOutput();
        return m_keys;
    }

private:
    QProcess m_program;
    QByteArray m_keys;
};
