#include "Commands/BuiltinCommands.h"
#include "DravlinApp/Search/GeneratedTree.h"
#include "DravlinStorage/Clipboard/GeneratedHistory.h"
#include "Launcher/UnifiedLauncherModel.h"
#include "Search/FileSearchLocationStore.h"

#include <benchmark/benchmark.h>

#include <QDir>
#include <QFile>
#include <QGuiApplication>

using namespace Qt::StringLiterals;

namespace {

// A person's desktop: 10,000 copies, 500 applications and 200,000 files.
class Desktop {
public:
    // Never destroyed: Qt's application must end before main() does.
    static Desktop& shared()
    {
        static const QTemporaryDir home;
        static Desktop& desktop = *new Desktop(home.path());
        return desktop;
    }

    // From the keystroke to the whole list, but for the pause that waits for the next keystroke.
    void search(const QString& typed)
    {
        m_model->setScopePrefix(typed);
        while (m_model->isLoading())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }

private:
    explicit Desktop(const QString& home)
    {
        qputenv("QT_QPA_PLATFORM", "offscreen");
        qputenv("HOME", home.toUtf8());
        for (const char* folder : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
            qunsetenv(folder);
        static int argumentCount = 1;
        static char name[] = "Benchmarks";
        static char* arguments[] = {name, nullptr};
        m_application = std::make_unique<QGuiApplication>(argumentCount, arguments);

        const QString applications = home + "/.local/share/applications"_L1;
        QDir().mkpath(applications);
        const QStringList words = u"photo music office mail code draw note web disk game"_s.split(u' ');
        for (int number = 0; number < 500; ++number) {
            QFile entry(u"%1/org.example.application%2.desktop"_s.arg(applications).arg(number));
            entry.open(QFile::WriteOnly);
            entry.write(u"[Desktop Entry]\nType=Application\nExec=true\nName=%1 %2 %3\n"_s
                            .arg(words[number % 10], words[number / 10 % 10])
                            .arg(number)
                            .toUtf8());
        }

        const ClipboardStoragePaths paths(home + "/history"_L1);
        const auto storage = std::make_shared<ClipboardStorage>(paths);
        SQLiteClipboardRepository(paths.database).insert(generatedHistory(10'000), {}, {});

        FileSearchLocationStore().add(GeneratedTree::shared().root());
        m_model = std::make_unique<UnifiedLauncherModel>(storage, BuiltinCommands::prototype());
        m_model->refreshFileIndex();
        while (m_model->statusMessage() != u"File index refreshed"_s)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }

    std::unique_ptr<QGuiApplication> m_application;
    std::unique_ptr<UnifiedLauncherModel> m_model;
};

void search(benchmark::State& state, const char16_t* typed)
{
    Desktop& desktop = Desktop::shared();
    const QString text = QStringView(typed).toString();
    desktop.search(text);
    for (auto _ : state)
        desktop.search(text);
}

BENCHMARK_CAPTURE(search, 0, u"")->Name("Launcher list, nothing typed")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(search, 1, u"r")->Name("Launcher list, 1 letter")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(search, 2, u"re")->Name("Launcher list, 2 letters")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(search, 6, u"report")->Name("Launcher list, 6 letters")->Unit(benchmark::kMillisecond);

}
