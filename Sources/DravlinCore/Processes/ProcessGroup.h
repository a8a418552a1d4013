#pragma once

#include "Processes/Pipe.h"

#include <QStringList>

#include <optional>

// A process and the group that it leads. Neither outlasts this object, nor us if we are killed. ChildProgram stands on
// top of it, and so does what needs more than that.
class ProcessGroup {
public:
    // No shell is involved. The program gets its ends of the three pipes, no other open file of ours and none of our
    // settings for signals. A bare name is looked for on our own PATH. Throws std::system_error.
    ProcessGroup(const QStringList& programAndArguments, const QStringList& environment, const Pipe& input,
        const Pipe& output, const Pipe& errors);
    ProcessGroup(const ProcessGroup&) = delete;
    ~ProcessGroup();

    // The leader's and the group's. Until end(), it can't become that of a stranger.
    pid_t number() const { return m_leader; }
    // Becomes readable when the leader has ended.
    const Descriptor& ended() const { return m_ended; }

    void signalLeader(int signal) const;
    void signalAll(int signal) const;
    // Kills whoever is left. Gives the leader's status as waitpid() tells it, or nothing where that is lost.
    std::optional<int> end();

private:
    const Pipe m_lifeline;
    pid_t m_leader;
    Descriptor m_ended;
};
