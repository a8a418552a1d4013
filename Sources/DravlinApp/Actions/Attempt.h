#pragma once

#include "Base/Reason.h"
#include "Launcher/Errand.h"
#include "Launcher/UnifiedLauncherModel.h"

// Does in the background what the user asked for. Then `done` gets what the work returned, on the main thread. Where
// the work throws, the user hears the failure text instead, with the reason if there is a sentence for it, also when
// the launcher has closed. Letting go of the task stops the work, and nothing is said.
template <typename Work, typename Done>
Background::Task attemptUntilStopped(const Errand& errand, const QString& failure, Work work, Done done)
{
    using Result = std::invoke_result_t<Work, std::stop_token>;
    const auto report = [errand, failure, done](std::future<Result> result) {
        try {
            if constexpr (std::is_void_v<Result>) {
                result.get();
                done();
            } else {
                done(result.get());
            }
        } catch (const std::exception& error) {
            qWarning("An action failed: %s", error.what());
            errand.tell(withReason(failure, error));
        }
    };
    return Background::run(&errand.model(), Background::Kind::longWait, work, report);
}

// The same to its end, whatever they do meanwhile. Quitting waits for it, so what may take long looks at
// Background::quitting().
template <typename Work, typename Done>
void attempt(const Errand& errand, const QString& failure, Work work, Done done)
{
    const auto run = [work](std::stop_token) { return work(); };
    attemptUntilStopped(errand, failure, run, done).letFinish();
}
