#include "Search/ApplicationCatalog.h"

#include "Base/Files.h"
#include "Support/Testing.h"

#include <QDir>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

class ApplicationCatalogTests : public testing::Test {
protected:
    ApplicationCatalogTests()
    {
        qputenv("XDG_DATA_HOME", QDir::home().filePath(u"data"_s).toUtf8());
        qputenv("XDG_DATA_DIRS", m_folder.path().toUtf8());
    }
    ~ApplicationCatalogTests() override
    {
        QDir(QDir::home().filePath(u"data"_s)).removeRecursively();
        qunsetenv("XDG_DATA_HOME");
        qunsetenv("XDG_DATA_DIRS");
    }

    QString install(const QString& identifier, const QByteArray& keys, bool isOwn = false) const
    {
        const QString root = isOwn ? QDir::home().filePath(u"data"_s) : m_folder.path();
        const QString entry = root + "/applications/"_L1 + identifier + ".desktop"_L1;
        Files::createFolder(QFileInfo(entry).path());
        Files::write(entry, "[Desktop Entry]\nType=Application\nExec=sh\n" + keys);
        return entry;
    }
    // "identifier score" of each match
    QStringList found(const QString& query, qsizetype limit = 30) const
    {
        QStringList found;
        for (const ApplicationSearchMatch& match : catalog.search(query, limit))
            found.append(match.application.bundleIdentifier + u' ' + QString::number(match.baseScore));
        return found;
    }

    const ApplicationCatalog catalog;

private:
    const QTemporaryDir m_folder;
};

TEST_F(ApplicationCatalogTests, findsApplicationsByNameIdentifierAndKeyword)
{
    install(u"org.test.TextEditor"_s, "Name=Writer 10\nKeywords=notes;\n");
    install(u"b"_s, "Name=writer 2\n");
    install(u"a"_s, "Name=writer 2\n");
    install(u"hidden"_s, "Name=Writer 1\nNoDisplay=true\n");

    EXPECT_EQ(found({}), QStringList({u"a 100"_s, u"b 100"_s, u"org.test.TextEditor 100"_s}));
    EXPECT_EQ(found({}, 0), QStringList({u"a 100"_s}));
    EXPECT_EQ(found(u"WRITER"_s), QStringList({u"a 920"_s, u"b 920"_s, u"org.test.TextEditor 920"_s}));
    EXPECT_EQ(found(u"Writer 10"_s), QStringList({u"org.test.TextEditor 1000"_s}));
    EXPECT_EQ(found(u"org.test.texteditor"_s), QStringList({u"org.test.TextEditor 1000"_s}));
    EXPECT_EQ(found(u"texteditor"_s), QStringList({u"org.test.TextEditor 650"_s}));
    EXPECT_EQ(found(u"notes"_s), QStringList({u"org.test.TextEditor 720"_s}));
    EXPECT_EQ(found(u"nothing"_s), QStringList());
}

TEST_F(ApplicationCatalogTests, findsApplicationsByWhatTheyAreInTheUsersLanguageAndInEnglish)
{
    qputenv("LANGUAGE", "de");
    qputenv("LC_ALL", "de_DE.UTF-8");
    install(u"a"_s, "Name=Typist\nName[de]=Tippse\nGenericName=Text Editor\nGenericName[de]=Schreibzeug\n");
    EXPECT_EQ(found(u"typist"_s), QStringList({u"a 1000"_s}));
    EXPECT_EQ(found(u"editor"_s), QStringList({u"a 650"_s}));
    EXPECT_EQ(found(u"schreibzeug"_s), QStringList({u"a 720"_s}));
    qunsetenv("LANGUAGE");
    qunsetenv("LC_ALL");
}

TEST_F(ApplicationCatalogTests, findsApplicationsByWhatNoneOfTheirTextsSays)
{
    install(u"caja-browser"_s, "Name=Caja\nGenericName=File Browser\nKeywords=files;manager;\n");
    install(u"files"_s, "Name=Files\nCategories=GNOME;FileManager;\n");
    install(u"shell"_s, "Name=Console\nCategories=TerminalEmulator;\n");
    EXPECT_EQ(found(u"file manager"_s), QStringList({u"caja-browser 720"_s, u"files 720"_s}));
    EXPECT_EQ(found(u"terminal emulator"_s), QStringList(u"shell 720"_s));
    EXPECT_EQ(found(u"emulator"_s), QStringList());
    EXPECT_EQ(found(u"file ma"_s), QStringList());
}

TEST_F(ApplicationCatalogTests, noticesWhatIsInstalledAndRemoved)
{
    EXPECT_EQ(found({}), QStringList());
    const QString entry = install(u"game"_s, "Name=Game\nIcon=dice\n", true);
    const DiscoveredApplication game = {
        u"game|"_s + entry, u"Game"_s, u"game"_s, entry, u"~/data/applications"_s, u"dice"_s};
    EXPECT_EQ(catalog.allApplications(), QList{game});
    QFile::remove(entry);
    EXPECT_EQ(catalog.allApplications(), QList<DiscoveredApplication>());
}
