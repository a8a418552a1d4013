#pragma once

#include "Workspace/AgendaReading.h"
#include "Workspace/ContactsIntegrationPolicy.h"

// The first people and organizations of all address books, by name. Throws SourceError.
AgendaReading<ContactSummary> readContacts(const AgendaRequest& request);
