#pragma once

#include "Base/Enumeration.h"

#include <QList>

// One row of the keyboard shortcut guide. The guide describes shortcuts; whoever acts on a key binds it.
struct DravlinShortcutDescriptor {
    enum class Scope { global, launcher, actions };

    QString id;
    QString title;
    QString keys; // as drawn, such as "⌥⇧K"
    QString detail;
    Scope scope;

    bool operator==(const DravlinShortcutDescriptor&) const = default;
};

template <>
inline constexpr auto rawValues<DravlinShortcutDescriptor::Scope> = std::to_array<QLatin1StringView>(
    {QLatin1StringView("Global"), QLatin1StringView("Launcher"), QLatin1StringView("Actions")});

namespace DravlinShortcutCatalog {

const QList<DravlinShortcutDescriptor>& all();
QList<DravlinShortcutDescriptor> descriptors(DravlinShortcutDescriptor::Scope scope);

}
