#include "Contacts.h"
#include "Events.h"
#include "Processes/Streams.h"
#include "Sources.h"

#include <sysexits.h>
#include <unistd.h>

// Reads the desktop's calendars or address books once, for Dravlin: see Workspace/AgendaReading.h. It is a program of
// its own because Evolution's libraries would slow down every start, and because ending it is a time limit that holds.

namespace {

int answer(int output)
{
    constexpr qsizetype maximumRequestBytes = 4096;
    try {
        const auto request = Json::decode<AgendaRequest>(readInput(maximumRequestBytes).value_or(QByteArray()));
        const QByteArray reading = request.kind == AgendaKind::calendar ? Json::encode(readEvents(request))
                                                                        : Json::encode(readContacts(request));
        return writeAll(reading, output) ? EX_OK : EX_IOERR;
    } catch (const Error<SourceError>& error) {
        return error.kind == SourceError::noServer ? EX_UNAVAILABLE : EX_TEMPFAIL;
    } catch (const Error<JsonError>&) {
        return EX_USAGE;
    }
}

}

int main()
{
    const int output = ::dup(STDOUT_FILENO);
    ::dup2(STDERR_FILENO, STDOUT_FILENO); // what the libraries print for their developers is no part of the answer
    ::_exit(answer(output)); // exit() would destroy what the thread of a hanging source is using
}
