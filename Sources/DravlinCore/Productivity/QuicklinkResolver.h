#pragma once

#include "Base/Address.h"
#include "Productivity/Quicklink.h"

#include <variant>

enum class QuicklinkResolutionError { argumentRequired, invalidURL, unsafeScheme, emptyTarget };

// What to open: an address, or the path of a file or folder. A "~" at the start of a path is still there.
using QuicklinkResolution = std::variant<Address, QString>;

namespace QuicklinkResolver {

QuicklinkResolution resolve(const Quicklink& quicklink, const std::optional<QString>& argument);

}
