#pragma once

#include <QTimeZone>

#include <optional>

// The zone that a person means by "Europe/Paris", "utc" or "PST".
std::optional<QTimeZone> resolvedTimeZone(const QString& name);
