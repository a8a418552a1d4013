#include "Actions/Opening.h"

void openElsewhere(LauncherContext& launcher, const Opening& opening)
{
    UnifiedLauncherModel& model = launcher.model();
    if (!model.beginOpening(opening.resultID))
        return;
    const auto work = [launch = opening.launch](std::stop_token) { launch(); };
    const auto report = [&launcher, id = opening.resultID, notOpened = opening.notOpened, asked = model.occasion()](
                            std::future<void> launched) {
        launcher.model().endOpening(id);
        try {
            launched.get();
            if (!asked.isOver())
                launcher.hide();
        } catch (const std::exception& error) {
            qWarning("Nothing was opened: %s", error.what());
            launcher.model().sendWord(notOpened);
        }
    };
    Background::run(&model, Background::Kind::longWait, work, report).letFinish();
}
