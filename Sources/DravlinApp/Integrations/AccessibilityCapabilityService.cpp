#include "Integrations/AccessibilityCapabilityService.h"

#include "Desktop/SyntheticKeys.h"

#include <QDebug>

AccessibilityCapabilityService& AccessibilityCapabilityService::shared()
{
    static AccessibilityCapabilityService service;
    return service;
}

bool AccessibilityCapabilityService::isTrusted()
{
    if (SyntheticKeys::areAvailable())
        return true;
    if (!m_didPromptThisLaunch.exchange(true))
        qWarning("Dravlin can't paste or move windows: that needs an X server with the XTEST extension and a window "
                 "manager");
    return false;
}
