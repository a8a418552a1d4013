#include "Actions/Opening.h"

void openElsewhere(LauncherContext& launcher, const Opening& opening)
{
    UnifiedLauncherModel& model = launcher.model();
    if (!model.beginOpening(opening.resultID))
        return;
    const auto work = [launch = opening.launch](std::stop_token) { launch(); };
    const auto report = [&launcher, id = opening.resultID, notOpened = opening.notOpened](std::future<void> launched) {
        launcher.model().endOpening(id);
        try {
            launched.get();
            launcher.hide();
        } catch (const std::exception& error) {
            qWarning("Nothing was opened: %s", error.what());
            launcher.model().setStatusMessage(notOpened);
        }
    };
    Background::run(&model, Background::Kind::longWait, work, report).letFinish();
}
