#pragma once

#include "Workspace/AgendaReading.h"
#include "Workspace/CalendarIntegrationPolicy.h"

// The earliest events of all calendars that aren't cancelled, with each occurrence of a recurring one by itself. Throws
// SourceError.
AgendaReading<CalendarEventSummary> readEvents(const AgendaRequest& request);
