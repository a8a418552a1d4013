#include "Settings/AccessArea.h"

#include "Integrations/AccessibilityCapabilityService.h"
#include "Media/SpeechListener.h"
#include "Personal/SystemCalendarClient.h"
#include "Personal/SystemContactsClient.h"
#include "Processes/ChildProgram.h"

using namespace Qt::StringLiterals;

namespace {

bool hasMicrophone()
{
    try {
        return SpeechListener().hasMicrophone();
    } catch (const Error<ChildProgramError>& error) {
        qWarning("Nobody knows whether there is a microphone: %s", error.what());
        return false;
    }
}

QString stateOf(const auto& agenda)
{
    try {
        return displayName(agenda.authorizationState());
    } catch (const Error<AgendaReaderError>& error) {
        qWarning("Nobody knows whether calendars and contacts may be read: %s", error.what());
        return u"Unknown"_s;
    }
}

}

QString accessState(AccessArea area)
{
    switch (area) {
    case AccessArea::accessibility:
    case AccessArea::screenRecording: // whoever may press keys here may also see the screen
        return AccessibilityCapabilityService::shared().isTrusted() ? u"Allowed"_s : u"Not allowed"_s;
    case AccessArea::microphone:
        return hasMicrophone() ? u"Allowed"_s : u"Unavailable"_s;
    case AccessArea::speechRecognition:
        return SpeechListener().localeIDs().isEmpty() ? u"Unavailable"_s : u"Allowed"_s;
    case AccessArea::calendar:
        return stateOf(SystemCalendarClient());
    case AccessArea::contacts:
        return stateOf(SystemContactsClient());
    }
    return {};
}

bool isAvailable(const QString& accessState) { return accessState == "Allowed"_L1 || accessState == "Full access"_L1; }
