#include "DravlinApp/Launcher/FilledHome.h"

#include "DravlinApp/FileSearch/GeneratedTree.h"
#include "DravlinStorage/Clipboard/GeneratedHistory.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace {

void fillApplications(const QString& folder)
{
    const QStringList words = u"photo music office mail code draw note web disk game"_s.split(u' ');
    const QStringList icons = u"image-png audio-mp3 text-plain text-html application-pdf"_s.split(u' ');
    QDir().mkpath(folder);
    for (int number = 0; number < 500; ++number) {
        QFile entry(u"%1/org.example.application%2.desktop"_s.arg(folder).arg(number));
        entry.open(QFile::WriteOnly);
        entry.write(u"[Desktop Entry]\nType=Application\nExec=true\nName=%1 %2 %3\nIcon=%4\n"_s
                        .arg(words[number % 10], words[number / 10 % 10])
                        .arg(number)
                        .arg(icons[number % 5])
                        .toUtf8());
    }
}

}

void fillHome()
{
    const auto paths = ClipboardStoragePaths::applicationSupport(u"com.dravlin.app"_s);
    const ClipboardStorage storage(paths);
    QList<PendingStoredItem> texts = generatedHistory(11'000);
    texts.removeIf([](const PendingStoredItem& item) { return !item.normalizedText; }); // its images have no files
    SQLiteClipboardRepository(paths.database).insert(texts.first(10'000), {}, {});
    fillApplications(QDir::homePath() + "/.local/share/applications"_L1);
    QDir().mkpath(QDir::homePath() + "/Projects"_L1);
    generateTree(QDir::homePath() + "/Projects"_L1, 100'000);
}
