#pragma once

#include "Support/Companion.h"
#include "Support/Programs.h"

// What the session bus knows of one start of Plasma's panels.
class RunningPlasma {
public:
    RunningPlasma()
    {
        outputOf(QStringLiteral("gdbus"), {QStringLiteral("wait"), QStringLiteral("--session"), m_name});
    }

private:
    const QString m_name = QStringLiteral("org.kde.plasmashell");
    const Companion m_panels{QStringLiteral("/usr/bin/python3"),
        {QStringLiteral("-m"), QStringLiteral("dbusmock"), m_name, QStringLiteral("/"), m_name}};
};
