#pragma once

#include "Support/Programs.h"
#include "System/Keyring.h"

// Locks the keyring of the test desktop for the rest of the suite. Its prompts count as dismissed, unless the test
// allows the service "org.gnome.keyring.SystemPrompter", which shows them.
inline void lockKeyring()
{
    ASSERT_TRUE(qEnvironmentVariableIsSet("DRAVLIN_OWN_DESKTOP"));
    outputOf(QStringLiteral("dbus-send"),
        QStringLiteral("--print-reply --dest=org.freedesktop.secrets /org/freedesktop/secrets "
                       "org.freedesktop.Secret.Service.Lock array:objpath:/org/freedesktop/secrets/collection/login")
            .split(u' '));
    ASSERT_FALSE(Keyring::isUnlocked());
}
