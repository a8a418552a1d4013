#pragma once

#include "Base/Error.h"

#include <variant>

// How a failure line goes on after "… failed".
namespace FailureEnding {

QString named(const std::exception& error); // ": searchLatency(12.5)"
QString fixed(const std::exception& error); // "." whatever went wrong

// The mode's own errors by their sentences, those of the services by their names.
template <typename OwnError>
QString described(const std::exception& error)
{
    const bool isOwn = dynamic_cast<const Error<OwnError>*>(&error);
    return isOwn ? QLatin1StringView(": ") + QString::fromUtf8(error.what()) : named(error);
}

}

// A self-check drives one feature from end to end through the real services, on fixtures of its own, and has one line
// to say about it: "TITLE passed: …" on standard output with status 0, or "TITLE failed…" on standard error with 1.
struct SelfCheckMode {
    // On the main thread. Gives what follows "passed: ", or throws at the first thing that is wrong.
    using Run = QString (*)();
    using RunWithArgument = QString (*)(const QString& argument); // what follows the flag, unchecked
    // What it runs under. Where there is no display, the windows and screens are in memory.
    enum class Application { withoutWindows, withWindows };

    QLatin1StringView title;
    std::variant<Run, RunWithArgument> run;
    QString (*failureEnding)(const std::exception&) = FailureEnding::named;
    Application application = Application::withoutWindows;

    bool needsArgument() const { return std::holds_alternative<RunWithArgument>(run); }
};

// Makes the application object, runs the mode, prints its line and ends the process.
[[noreturn]] void runSelfCheck(const SelfCheckMode& mode, const QString& argument);

// Whether the work ends with this error. Any other passes through, so that the failure line tells what went wrong.
template <typename Enumeration>
bool isRefused(Enumeration refusal, std::invocable auto work)
{
    try {
        work();
        return false;
    } catch (const Error<Enumeration>& error) {
        if (error.kind != refusal)
            throw;
        return true;
    }
}
