#pragma once

#include "Applications/Launch.h"
#include "Background/Background.h"
#include "Background/DetachedCall.h"
#include "Base/Reason.h"

// Asks the disk about a user's file, which may lie on a server that is gone: a call there never returns. Throws
// LaunchError then.
template <typename Call>
auto askDisk(const QString& subject, Call call)
{
    constexpr std::chrono::seconds patience(10); // with a disk that has to turn up first
    auto answer =
        outcomeUnlessStopped(std::move(call), Background::quitting(), std::chrono::steady_clock::now() + patience);
    if (!answer)
        throw ErrorWithReason(LaunchError::failed, {subject}, QStringLiteral("Its disk doesn’t answer."));
    return answer->get();
}
