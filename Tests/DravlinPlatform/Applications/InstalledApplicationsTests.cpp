#include "Applications/InstalledApplications.h"

#include "Base/Files.h"
#include "Support/Testing.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <filesystem>

using namespace Qt::StringLiterals;

class InstalledApplicationsTests : public testing::Test {
protected:
    InstalledApplicationsTests()
    {
        qputenv("XDG_DATA_HOME", m_folder.filePath(u"user"_s).toUtf8());
        qputenv("XDG_DATA_DIRS", m_folder.filePath(u"system"_s).toUtf8());
        qputenv("XDG_CURRENT_DESKTOP", "Plain");
        qputenv("LANGUAGE", "de");
        qputenv("LC_ALL", "de_DE.UTF-8");
    }

    QString path(const QString& name) const { return m_folder.filePath(name); }

    void install(const QString& name, const QByteArray& keys) const
    {
        const QString entry = path(name) + ".desktop"_L1;
        Files::createFolder(QFileInfo(entry).path());
        Files::write(entry, "[Desktop Entry]\nType=Application\n" + keys);
    }

    static QStringList listed()
    {
        QStringList identifiers;
        for (const InstalledApplication& application : InstalledApplications::all()) {
            if (application.isListed)
                identifiers << application.identifier;
        }
        identifiers.sort();
        return identifiers;
    }

private:
    const QTemporaryDir m_folder;
};

TEST_F(InstalledApplicationsTests, followsTheRulesOfDesktopEntries)
{
    install(u"system/applications/org.test.Editor"_s,
        "Name=Editor\nName[de]=Texte\nKeywords=write;note;\nKeywords[de]=schreiben;note;\nIcon=edit\nExec=sh -c true "
        "%F\nStartupWMClass=Ed\n");
    install(u"system/applications/kde/viewer"_s, "Name=Viewer\nExec=sh\n");
    install(u"system/applications/covered"_s, "Name=System's\nExec=sh\n");
    install(u"user/applications/covered"_s, "Name=User's\nExec=sh\n");
    install(u"system/applications/removed"_s, "Name=Removed\nExec=sh\n");
    install(u"user/applications/removed"_s, "Name=Removed\nExec=sh\nHidden=true\n");
    install(u"user/applications/unlisted"_s, "Name=Unlisted\nExec=sh\nNoDisplay=true\n");
    install(u"user/applications/elsewhere"_s, "Name=Elsewhere\nExec=sh\nOnlyShowIn=Other;\n");
    install(u"user/applications/missing"_s, "Name=Missing\nExec=sh\nTryExec=/no/such/program\n");
    install(u"user/flatpak/exports/share/applications/org.test.Boxed"_s, "Name=Boxed\nExec=sh\n");

    EXPECT_EQ(listed(), (QStringList{u"covered"_s, u"kde-viewer"_s, u"org.test.Boxed"_s, u"org.test.Editor"_s}));
    EXPECT_EQ(InstalledApplications::find(u"covered"_s)->name, u"User's"_s);
    EXPECT_TRUE(InstalledApplications::find(u"unlisted"_s)) << "its windows need a name";

    install(u"user/applications/COVERED"_s, "Name=Shouted\nExec=sh\n");
    EXPECT_EQ(InstalledApplications::find(u"covered"_s)->name, u"User's"_s);
    EXPECT_EQ(InstalledApplications::find(u"COVERED.desktop"_s)->name, u"Shouted"_s);

    const auto editor = InstalledApplications::find(u"org.test.editor.desktop"_s);
    ASSERT_TRUE(editor);
    EXPECT_EQ(editor->name, u"Texte"_s);
    EXPECT_EQ(editor->keywords, (QStringList{u"schreiben"_s, u"note"_s, u"write"_s}));
    EXPECT_EQ(editor->iconName, u"edit"_s);
    EXPECT_EQ(editor->windowClass, u"Ed"_s);
    EXPECT_EQ(editor->program, u"sh"_s);
    EXPECT_EQ(editor->path, path(u"system/applications/org.test.Editor.desktop"_s));
}

TEST_F(InstalledApplicationsTests, hasWhatCinnamonsMenuHas)
{
    qputenv("XDG_CURRENT_DESKTOP", "X-Cinnamon");
    qputenv("PATH", qgetenv("PATH") + ':' + path(u"programs"_s).toUtf8());
    const QString settings = path(u"programs/gnome-control-center"_s);
    Files::createFolder(QFileInfo(settings).path());
    Files::write(settings, QByteArray());
    QFile::setPermissions(settings, QFile::ReadOwner | QFile::ExeOwner);

    install(u"system/applications/terminal"_s, "Name=Terminal\nExec=sh\nOnlyShowIn=GNOME;Unity;\n");
    install(u"system/applications/settings"_s, "Name=Settings\nExec=gnome-control-center\nOnlyShowIn=GNOME;\n");
    install(u"system/applications/part"_s, "Name=Part\nExec=sh\nOnlyShowIn=GNOME;\nNoDisplay=true\n");
    install(u"system/applications/other"_s, "Name=Other\nExec=sh\nOnlyShowIn=XFCE;\n");
    install(u"system/applications/unwanted"_s, "Name=Unwanted\nExec=sh\nNotShowIn=X-Cinnamon;\n");
    EXPECT_EQ(listed(), QStringList(u"terminal"_s));
}

TEST_F(InstalledApplicationsTests, goesIntoLinkedFoldersOnce)
{
    install(u"user/applications/own"_s, "Name=Own\nExec=sh\n");
    install(u"kept elsewhere/deep/tool"_s, "Name=Tool\nExec=sh\n");
    QFile::link(path(u"kept elsewhere"_s), path(u"user/applications/linked"_s));
    QFile::link(path(u"user/applications"_s), path(u"kept elsewhere/back"_s));
    QFile::link(u"nowhere"_s, path(u"user/applications/broken"_s));
    EXPECT_EQ(listed(), (QStringList{u"linked-deep-tool"_s, u"own"_s}));
    install(u"kept elsewhere/new"_s, "Name=New\nExec=sh\n");
    EXPECT_EQ(listed(), (QStringList{u"linked-deep-tool"_s, u"linked-new"_s, u"own"_s}));
}

TEST_F(InstalledApplicationsTests, noticesWhatComesAndGoes)
{
    EXPECT_EQ(listed(), QStringList());
    install(u"user/applications/first"_s, "Name=First\nExec=sh\n");
    EXPECT_EQ(listed(), QStringList(u"first"_s));
    install(u"user/applications/second"_s, "Name=Second\nExec=sh\n");
    EXPECT_EQ(InstalledApplications::lastSeen().size(), 1);
    EXPECT_EQ(listed(), (QStringList{u"first"_s, u"second"_s}));
    EXPECT_EQ(InstalledApplications::lastSeen().size(), 2);
    QFile::remove(path(u"user/applications/first.desktop"_s));
    EXPECT_EQ(listed(), QStringList(u"second"_s));
}

// Every keystroke asks. A folder can be dated tomorrow once a wrong clock was set right.
TEST_F(InstalledApplicationsTests, readsNothingAgainWhileNothingChanges)
{
    using namespace std::chrono_literals;
    install(u"user/applications/first"_s, "Name=First\nExec=sh\n");
    for (const auto distance : {-24h, 24h}) {
        std::filesystem::last_write_time(
            path(u"user/applications"_s).toStdString(), std::chrono::file_clock::now() + distance);
        const QList<InstalledApplication> before = InstalledApplications::all();
        EXPECT_TRUE(InstalledApplications::all().isSharedWith(before)) << distance.count();
    }
    install(u"user/applications/second"_s, "Name=Second\nExec=sh\n");
    EXPECT_EQ(listed(), (QStringList{u"first"_s, u"second"_s}));
}
