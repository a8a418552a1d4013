#pragma once

#include "Commands/CommandDescriptor.h"

namespace BuiltinCommands {

// What the launcher itself can do, in the order of its listing.
const QList<CommandDescriptor>& prototype();

}
