#include "Actions/Opening.h"

#include "Base/Reason.h"

void openElsewhere(LauncherContext& launcher, const Opening& opening)
{
    UnifiedLauncherModel& model = launcher.model();
    if (!model.beginOpening(opening.resultID))
        return;
    const auto work = [launch = opening.launch](std::stop_token) { launch(); };
    const auto report = [errand = launcher.errand(), id = opening.resultID, notOpened = opening.notOpened](
                            std::future<void> launched) {
        errand.model().endOpening(id);
        try {
            launched.get();
            errand.hide();
        } catch (const std::exception& error) {
            qWarning("Nothing was opened: %s", qUtf8Printable(errorName(error)));
            errand.tell(withReason(notOpened, error));
        }
    };
    Background::run(&model, Background::Kind::longWait, work, report).letFinish();
}
