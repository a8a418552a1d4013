#include "DravlinApp/Launcher/FilledHome.h"

#include "Base/UUID.h"
#include "Documents/ProductivityStore.h"
#include "Documents/WorkflowStore.h"
#include "Documents/WorkspaceStore.h"
#include "DravlinApp/FileSearch/GeneratedTree.h"
#include "DravlinApp/Launcher/FilledExtensions.h"
#include "DravlinStorage/Clipboard/GeneratedHistory.h"
#include "Providers/AIProviderConfigurationStore.h"
#include "RandomWords.h"
#include "Workflows/WorkflowActionRegistry.h"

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
        std::ignore = entry.open(QFile::WriteOnly);
        entry.write(u"[Desktop Entry]\nType=Application\nExec=true\nName=%1 %2 %3\nIcon=%4\n"_s
                        .arg(words[number % 10], words[number / 10 % 10])
                        .arg(number)
                        .arg(icons[number % 5])
                        .toUtf8());
    }
}

// With the words that the measures type, so that every keystroke finds many. Snippets have some 200 characters and
// notes some 1,000.
void fillRecords()
{
    RandomWords words(u"report budget photo the music invoice window mail project code holiday time game "
                      "script left settings number cache “museum” größere café – plan agenda"_s);
    const Date now = currentDate();
    ProductivityDocument productivity;
    WorkspaceDocument workspace;
    for (int count = 0; count < 1000; ++count) {
        const QString number = QString::number(count);
        const auto title = [&] { return words.text(2) + u' ' + number; };
        productivity.quicklinks.append({newUpperCaseUUID(), title(), QuicklinkTargetKind::url,
            u"https://docs.example/%1?q={{query}}"_s.arg(number), {u'q' + number}, words.some(2), {}, false, now, now});
        productivity.snippets.append({newUpperCaseUUID(), title(), u's' + number, words.text(30), {}, words.some(2), {},
            {}, false, 1, now, now});
        workspace.notes.append({newUpperCaseUUID(), title(), words.text(150), words.some(2), false, now, now});
    }
    ProductivityStore(ProductivityStorePaths::applicationSupport()).replaceDocument(productivity);
    WorkspaceStore(WorkspaceStorePaths::applicationSupport()).replaceDocument(workspace);
}

void fillWorkflows()
{
    const auto store = WorkflowStore::applicationSupport();
    for (int number = 0; number < WorkflowLimits::maximumStoredWorkflows; ++number) {
        store->save({.id = newUpperCaseUUID(),
            .name = u"Prepare the project report %1"_s.arg(number),
            .steps = {{u"1"_s, WorkflowActions::wait, {{u"milliseconds"_s, u"10"_s}}}}});
    }
}

void fillProviders()
{
    AIProviderConfigurationStore(AIProviderStorePaths::applicationSupport())
        .upsert({.id = {u"local"_s},
            .displayName = u"Local Model"_s,
            .driverID = AIProviderDriverID::localOpenAICompatible,
            .endpoint = u"http://127.0.0.1:11434/v1"_s,
            .model = u"small"_s,
            .isEnabled = true});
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
    fillRecords();
    fillWorkflows();
    fillProviders();
    fillExtensions();
    QDir().mkpath(QDir::homePath() + "/Projects"_L1);
    generateTree(QDir::homePath() + "/Projects"_L1, 100'000);
}
