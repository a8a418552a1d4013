#pragma once

#include "Workspace/AgendaReading.h"

#include <libedataserver/libedataserver.h>

#include <future>
#include <thread>

// Evolution Data Server calls each calendar and each address book a source. The reader ends as soon as it has answered,
// so what it gets from the server's libraries once for each source is never given back.

enum class SourceError { noServer, unreadable };

// What a source has kept of a remote one is read at once. With 0 seconds, connecting would wait for ever.
inline constexpr auto dontWaitUntilOnline = guint32(-1);

// Those with this extension. Throws noServer.
QList<ESource*> enabledSources(const char* extension);

// Reads them side by side, so that one that hangs costs only its own rows; its thread ends with the process. Throws
// unreadable when there are some and none could be read.
template <typename Read, typename Summary = typename std::invoke_result_t<Read, ESource*>::value_type>
AgendaReading<Summary> readSources(const char* extension, const AgendaRequest& request, Read read)
{
    std::vector<std::future<QList<Summary>>> answers;
    for (ESource* const source : enabledSources(extension)) {
        std::packaged_task<QList<Summary>(ESource*)> task(read);
        answers.push_back(task.get_future());
        std::thread(std::move(task), source).detach();
    }

    const auto deadline = std::chrono::steady_clock::now() + std::chrono::milliseconds(request.patienceMilliseconds);
    AgendaReading<Summary> reading;
    for (auto& answer : answers) {
        try {
            if (answer.wait_until(deadline) == std::future_status::ready)
                reading.summaries += answer.get();
            else
                ++reading.unreadSources;
        } catch (const Error<SourceError>&) {
            ++reading.unreadSources;
        }
    }
    if (!answers.empty() && reading.unreadSources == std::ssize(answers))
        throw Error(SourceError::unreadable);
    return reading;
}
