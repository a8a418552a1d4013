#pragma once

#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <csignal>

// The same service as the desktop's, with an index of our own.
class DesktopFileIndex {
public:
    ~DesktopFileIndex()
    {
        m_service.kill();
        m_service.waitForFinished();
    }

    void start()
    {
        using namespace Qt::StringLiterals;
        m_service.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_service.start(m_program,
            {u"endpoint"_s, u"--ontology=nepomuk"_s, u"--dbus-service"_s, m_name, u"--database"_s, m_folder.path()});
        for (QByteArray told; !told.contains("Listening"); told += m_service.readAll())
            ASSERT_TRUE(m_service.waitForReadyRead());
    }
    void insert(const QString& fileName, const QString& address, const QString& changed)
    {
        using namespace Qt::StringLiterals;
        const QString statement =
            u"INSERT DATA { GRAPH tracker:FileSystem { <%2> a nfo:FileDataObject ; nfo:fileName \"%1\" ; "
            "nie:url \"%2\" ; nfo:fileLastModified \"%3T00:00:00Z\" } }"_s.arg(fileName, address, changed);
        const QString query = m_isRenamed ? u"query"_s : u"sparql"_s;
        ASSERT_EQ(QProcess::execute(m_program, {query, u"--dbus-service"_s, m_name, u"-u"_s, u"-q"_s, statement}), 0);
    }
    void suspend()
    {
        ASSERT_EQ(m_service.state(), QProcess::Running);
        ::kill(pid_t(m_service.processId()), SIGSTOP);
    }

private:
    // Debian 13 has it under a new name.
    const bool m_isRenamed = !QStandardPaths::findExecutable(QStringLiteral("tinysparql")).isEmpty();
    const QString m_program = m_isRenamed ? QStringLiteral("tinysparql") : QStringLiteral("tracker3");
    const QString m_name = QStringLiteral("org.freedesktop.Tracker3.Miner.Files");
    const QTemporaryDir m_folder;
    QProcess m_service;
};
