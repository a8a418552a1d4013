#pragma once

#include "GLib/Objects.h"
#include "Support/Programs.h"

#include <QDir>
#include <QFile>

inline void writeFile(const QString& path, const QByteArray& contents)
{
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(contents);
}

// GLib may have looked for applications before, and notices a new one a moment later.
inline bool becomesDefault(std::string_view entry, const char* contentType)
{
    return comesTrue([&] {
        const GLib::Owned<GAppInfo> chosen(g_app_info_get_default_for_type(contentType, false));
        return chosen && g_app_info_get_id(chosen.get()) == entry;
    });
}

// An installed application for texts, folders and web addresses, which notes what it is asked to open.
class Viewer {
public:
    Viewer()
    {
        const QString program = inHome("viewer");
        writeFile(program, "#!/bin/sh\necho \"opened $1\" >>\"$HOME/opened\"\n");
        QFile(program).setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        writeFile(inHome(".local/share/applications/viewer.desktop"),
            "[Desktop Entry]\nType=Application\nName=Viewer\nKeywords=ogle;\n"
            "MimeType=text/plain;inode/directory;x-scheme-handler/https;\nExec="
                + QFile::encodeName(program) + " %u\n");
        writeFile(inHome(".config/mimeapps.list"),
            "[Default Applications]\ntext/plain=viewer.desktop\ninode/directory=viewer.desktop\n"
            "x-scheme-handler/https=viewer.desktop\n");
        // GLib knows one home only. A Dravlin that is started in another one looks anew.
        EXPECT_TRUE(inHome(".local/share") != QFile::decodeName(g_get_user_data_dir())
            || becomesDefault("viewer.desktop", "inode/directory"));
    }

    // This alone, since it was last asked. An empty path when it was only started.
    bool hasOpened(const QString& path) const
    {
        const auto isNoted = [&] {
            QFile notes(inHome("opened"));
            return notes.open(QIODevice::ReadOnly) && notes.readAll() == "opened " + path.toUtf8() + '\n';
        };
        return comesTrue(isNoted) && QFile::remove(inHome("opened"));
    }

private:
    static QString inHome(const char* path) { return QDir::home().filePath(QString::fromUtf8(path)); }
};
