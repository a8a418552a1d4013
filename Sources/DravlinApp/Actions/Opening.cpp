#include "Actions/Opening.h"

#include "Base/Reason.h"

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
            qWarning("Nothing was opened: %s", qUtf8Printable(errorName(error)));
            launcher.model().sendWord(withReason(notOpened, error));
        }
    };
    Background::run(&model, Background::Kind::longWait, work, report).letFinish();
}
