// Runs one command of a script extension for Dravlin. As the supervisor it starts itself once more, as the runner,
// and that process becomes the extension's program.
#include "IsolatedRunner.h"
#include "Supervisor.h"

#include <QFile>

#include <csignal>

int main(int argumentCount, char** arguments)
{
    std::signal(SIGPIPE, SIG_IGN);
    if (argumentCount >= 2 && QLatin1StringView(arguments[1]) == isolatedRunnerFlag)
        isolatedRunnerMain();
    supervisorMain(argumentCount >= 1 ? QFile::decodeName(arguments[0]) : QString());
    return 0; // the response alone tells how it went
}
