#pragma once

#include "Workspace/AgendaReading.h"

#include <stop_token>

enum class AgendaReaderError {
    failed, // carries its exit code, or -1 after a crash
    busIsSilent
};

// The helper program that reads calendars and address books.
struct AgendaReader {
    static QString installedProgram();

    QString program = installedProgram();
    std::chrono::milliseconds patience = std::chrono::seconds(8); // with each calendar or address book
};

// The desktop's calendars or its address books, behind the user's consent. The desktop lets every program read them,
// so the consent is a record of Dravlin's own. Calls may come from every thread.
class AgendaStore {
public:
    enum class Access { unavailable, notGranted, granted };

    AgendaStore(AgendaKind kind, const AgendaReader& reader) : m_kind(kind), m_reader(reader) { }

    // Starts no program and no service. Blocks as long as the session bus does, and may throw busIsSilent.
    Access access() const;
    // Whether there is access now. Throws FileError too.
    bool grant() const;

    // Nothing without access. Blocks; throws AgendaReaderError, ChildProgramError or JsonError, which never carry
    // anything that was read.
    template <typename Summary>
    std::optional<AgendaReading<Summary>> read(std::stop_token stop, Date start = {}, Date end = {}) const
    {
        const std::optional<QByteArray> answer = askReader(stop, start, end);
        return answer ? std::optional(Json::decode<AgendaReading<Summary>>(*answer)) : std::nullopt;
    }

private:
    std::optional<QByteArray> askReader(std::stop_token stop, Date start, Date end) const;

    const AgendaKind m_kind;
    const AgendaReader m_reader;
};
