#include "FormerDays.h"

#include "Documents/ProductivityStore.h"
#include "DravlinApp/Viewer.h"
#include "System/PreferenceSuite.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

// More files than Dravlin can look through before somebody has typed a name. It takes seconds to make them, so all days
// share them.
class Archive {
public:
    Archive()
    {
        for (int year = 1600; year < 2000; ++year) {
            const QDir folder(m_folder.filePath(u"Year %1"_s.arg(year))); // a number alone means a copied one
            folder.mkpath(u"."_s);
            for (int page = 0; page < 400; ++page)
                std::ignore =
                    QFile(folder.filePath(u"Minutes of the assembly, page %1.txt"_s.arg(page))).open(QFile::WriteOnly);
        }
    }

    QString path() const { return m_folder.path(); }

private:
    const QTemporaryDir m_folder;
};

void addSearchFolder(const QString& path)
{
    PreferenceSuite(u"com.quenzel.dravlin.files"_s).changeTexts(u"fileSearchRoots"_s, [&](std::set<QString>& folders) {
        folders.insert(path);
    });
}

void bringRecords(Dice& dice)
{
    ProductivityStore store(ProductivityStorePaths::applicationSupport());
    for (int count = 0; count < 3; ++count) {
        Quicklink quicklink;
        quicklink.id = quicklink.title = dice.word();
        quicklink.target = "https://"_L1 + dice.word() + ".example/"_L1;
        store.upsertQuicklink(quicklink);
        Snippet snippet;
        snippet.id = snippet.name = dice.word();
        snippet.content = dice.word() + u' ' + dice.word();
        store.upsertSnippet(snippet);
    }
}

}

QStringList bringFormerDays(Dice dice)
{
    static const Archive archive;
    addSearchFolder(archive.path());
    bringRecords(dice);
    QStringList names;
    for (int count = 0; count < 20; ++count) {
        names.append(dice.word());
        writeFile(u"%1/Projects/%2.txt"_s.arg(QDir::homePath(), names.last()), "text");
    }
    return names;
}
