#pragma once

#include "Commands/CommandDescriptor.h"

namespace BuiltinCommands {

// What the launcher itself can do, in the order of its listing: the rows of all command tables.
const QList<CommandDescriptor>& prototype();

}
