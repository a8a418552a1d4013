#include "Contacts.h"
#include "Events.h"
#include "Sources.h"

#include <QFile>

#include <sysexits.h>
#include <unistd.h>

// Reads the desktop's calendars or address books once, for Dravlin: see Workspace/AgendaReading.h. It is a program of
// its own because Evolution's libraries would slow down every start, and because ending it is a time limit that holds.

namespace {

int answer(QFile& input, QFile& output)
{
    constexpr qint64 maximumRequestBytes = 4096;
    try {
        const auto request = Json::decode<AgendaRequest>(input.read(maximumRequestBytes));
        const QByteArray reading = request.kind == AgendaKind::calendar ? Json::encode(readEvents(request))
                                                                        : Json::encode(readContacts(request));
        return output.write(reading) == reading.size() && output.flush() ? EX_OK : EX_IOERR;
    } catch (const Error<SourceError>& error) {
        return error.kind == SourceError::noServer ? EX_UNAVAILABLE : EX_TEMPFAIL;
    } catch (const Error<JsonError>&) {
        return EX_USAGE;
    }
}

}

int main()
{
    QFile input, output;
    if (!input.open(stdin, QIODevice::ReadOnly) || !output.open(::dup(STDOUT_FILENO), QIODevice::WriteOnly))
        return EX_IOERR;
    ::dup2(STDERR_FILENO, STDOUT_FILENO); // what the libraries print for their developers is no part of the answer
    ::_exit(answer(input, output)); // exit() would destroy what the thread of a hanging source is using
}
