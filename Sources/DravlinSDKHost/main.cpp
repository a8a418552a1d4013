// Runs one command of a JavaScript extension for Dravlin. As the supervisor it starts itself once more, as the runner,
// which alone meets the extension's code.
#include "IsolatedRunner.h"
#include "Supervisor.h"

int main(int argumentCount, char** arguments)
{
    if (argumentCount >= 2 && QLatin1StringView(arguments[1]) == isolatedRunnerFlag)
        isolatedRunnerMain();
    supervisorMain();
}
