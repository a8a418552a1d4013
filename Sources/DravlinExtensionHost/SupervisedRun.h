#pragma once

#include "Extensions/ExtensionHostProtocol.h"
#include "Processes/ProcessGroup.h"

#include <chrono>

struct RunOutcome {
    std::optional<int> exitCode; // nothing where it is lost
    bool isTimedOut = false;
    QByteArray output;
    QByteArray errorOutput;
    bool isTruncated = false;
};

// The runner, from its start until nothing is left of its process group.
class SupervisedRun {
public:
    static constexpr qsizetype maximumErrorBytes = 256 * 1024;

    SupervisedRun(const QString& hostPath, const ExtensionHostRequest& request); // throws std::system_error

    bool deliver(const QByteArray& encodedRequest);
    RunOutcome finish();

private:
    // What comes beyond the limit is read and dropped, so that the program never stalls on a full pipe.
    struct BoundedOutputBuffer {
        qsizetype limit;
        Pipe pipe = {};
        QByteArray data = {};
        bool isTruncated = false;

        bool isClosed() const { return pipe.reading.get() < 0; }
        void drain(short events);
    };
    enum class Until { programEnds, outputEnds };

    // False when the time is up first, or when we are to end.
    bool collectOutput(Until until, std::chrono::milliseconds time);

    const std::chrono::milliseconds m_timeout;
    Pipe m_input;
    BoundedOutputBuffer m_output;
    BoundedOutputBuffer m_errors;
    Descriptor m_termination;
    ProcessGroup m_processes;
};
