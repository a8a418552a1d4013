#pragma once

#include <QProcess>

// A program that the test needs for a while.
class Companion {
public:
    Companion(const QString& program, const QStringList& arguments) { m_process.start(program, arguments); }
    ~Companion()
    {
        m_process.kill();
        m_process.waitForFinished();
    }

private:
    QProcess m_process;
};
