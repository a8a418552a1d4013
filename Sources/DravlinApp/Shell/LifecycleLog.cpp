#include "Shell/LifecycleLog.h"

Q_LOGGING_CATEGORY(lifecycle, "lifecycle")
