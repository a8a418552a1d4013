#include "Settings/AccessArea.h"

#include "Integrations/AccessibilityAutoPasteService.h"
#include "Personal/SystemCalendarClient.h"
#include "Personal/SystemContactsClient.h"

using namespace Qt::StringLiterals;

QString accessState(AccessArea area)
{
    switch (area) {
    case AccessArea::accessibility:
    case AccessArea::screenRecording: // whoever may press keys here may also see the screen
        return AccessibilityCapabilityService::shared().isTrusted() ? u"Allowed"_s : u"Not allowed"_s;
    case AccessArea::microphone:
    case AccessArea::speechRecognition:
        return u"Unavailable"_s;
    case AccessArea::calendar:
        return displayName(SystemCalendarClient().authorizationState());
    case AccessArea::contacts:
        return displayName(SystemContactsClient().authorizationState());
    }
    return {};
}

bool isAvailable(const QString& accessState) { return accessState == "Allowed"_L1 || accessState == "Full access"_L1; }
