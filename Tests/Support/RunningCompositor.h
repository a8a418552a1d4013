#pragma once

#include <QCoreApplication>
#include <QProcess>

#include <gtest/gtest.h>

// Makes a Wayland desktop of this one. Its X server stands in for XWayland, to which this compositor hands nothing.
class RunningCompositor {
public:
    explicit RunningCompositor(const QString& dataControl = QStringLiteral("zwlr_data_control_manager_v1"))
    {
        m_program.start(QCoreApplication::applicationDirPath() + QStringLiteral("/Compositor"), {dataControl});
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

private:
    QProcess m_program;
};
