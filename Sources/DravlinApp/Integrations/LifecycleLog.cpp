#include "Integrations/LifecycleLog.h"

Q_LOGGING_CATEGORY(lifecycle, "lifecycle")
