#include "DravlinApp/Launcher/FilledHome.h"
#include "Launcher/SearchFolders.h"
#include "Launcher/UnifiedLauncherModel.h"
#include "Queries/LauncherSources.h"
#include "Shell/OpenServices.h"

#include <benchmark/benchmark.h>

#include <QGuiApplication>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

// The launcher's model in a home folder that has been used for years.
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

        fillHome();
        m_model = std::make_unique<UnifiedLauncherModel>(openServices(), launcherSources);
        refreshFileIndex(*m_model);
        while (m_model->statusMessage() == u"Refreshing file index…"_s)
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

BENCHMARK_CAPTURE(search, 0, u"")->Name("Launcher list, nothing typed");
BENCHMARK_CAPTURE(search, 1, u"r")->Name("Launcher list, 1 letter");
BENCHMARK_CAPTURE(search, 2, u"re")->Name("Launcher list, 2 letters");
BENCHMARK_CAPTURE(search, 6, u"report")->Name("Launcher list, 6 letters");

}
