#pragma once

#include "Commands/CommandDescriptor.h"

// One row of the keyboard shortcut guide.
struct DravlinShortcutDescriptor {
    enum class Scope { global, launcher, actions };

    QString id;
    QString title;
    QString keys; // in signs, such as "⌥⇧K"
    QString detail;
    Scope scope;
    CommandID command = {}; // that the keys run; the global ones are bound by this

    bool operator==(const DravlinShortcutDescriptor&) const = default;
};

template <>
inline constexpr auto rawValues<DravlinShortcutDescriptor::Scope> = std::to_array<QLatin1StringView>(
    {QLatin1StringView("Global"), QLatin1StringView("Launcher"), QLatin1StringView("Actions")});

namespace DravlinShortcutCatalog {

const QList<DravlinShortcutDescriptor>& all();
QList<DravlinShortcutDescriptor> descriptors(DravlinShortcutDescriptor::Scope scope);

}
