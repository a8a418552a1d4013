#pragma once

#include "Base/Error.h"

#include <QProcessEnvironment>

#include <chrono>
#include <functional>
#include <optional>
#include <stop_token>

enum class ChildProgramError { // each carries the program
    notFound,
    notStarted, // also carries the system's reason
    timedOut,
    outputTooLarge,
    cancelled
};

struct ChildProgramResult {
    std::optional<int> exitCode; // nothing when a signal ended it
    QByteArray output;
    QByteArray errorOutput; // its beginning
};

// A program that works for Dravlin while somebody waits for it. No shell is involved, it gets none of our open files
// and none of our settings for signals, and when run() is over, so are the program and all of its process group.
//
//     ChildProgram{.program = u"pactl"_s, .arguments = {u"info"_s}, .timeLimit = 2s}.run(stop).output
struct ChildProgram {
    QString program; // a bare name is looked for on Dravlin's own PATH
    QStringList arguments = {};
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment(); // exactly these
    QByteArray input = {}; // it needn't read all of it

    std::optional<std::chrono::milliseconds> timeLimit;
    qsizetype maximumOutputBytes = 64 * 1024;
    qsizetype keptErrorBytes = 512;
    // At a limit or a stop the program gets SIGTERM, and this long for its last words before it is killed.
    std::chrono::milliseconds timeToEnd = std::chrono::seconds(2);
    // For whoever no longer wants to hear them: a stop here kills it at once.
    std::stop_token abandoned = {};

    // For a program that talks while it runs: each whole line comes here, on the caller's thread and without its line
    // feed, also after a stop. The output's limit then holds for one line, and the result has no output.
    std::function<void(const QByteArray&)> onLine = {};

    // Blocks, so it is for Background's long waits. Throws ChildProgramError; a program that fails is a result.
    ChildProgramResult run(std::stop_token = {}) const;
};
