#pragma once

#include "Commands/CommandDescriptor.h"

// A command, and the text that was typed for it. Only the source of a row fills the argument, from the search that
// found the row: a hot key must not get the hidden panel's old query.
struct CommandRequest {
    CommandDescriptor command;
    std::optional<QString> argument = std::nullopt;

    bool operator==(const CommandRequest&) const = default;
};
