#pragma once

#include "Json/JsonCoding.h"

// What the core library says of itself, to a self-check.
struct FoundationHealthReport {
    int schemaVersion = 1;
    int commandCount = 0;
    bool networkRequiredForCore = false;
    bool telemetryEnabledByDefault = false;
    bool persistentStoreInitialized = false;

    static constexpr auto jsonFields()
    {
        using Self = FoundationHealthReport;
        return std::tuple(Json::Field("schemaVersion", &Self::schemaVersion),
            Json::Field("commandCount", &Self::commandCount),
            Json::Field("networkRequiredForCore", &Self::networkRequiredForCore),
            Json::Field("telemetryEnabledByDefault", &Self::telemetryEnabledByDefault),
            Json::Field("persistentStoreInitialized", &Self::persistentStoreInitialized));
    }
    bool operator==(const FoundationHealthReport&) const = default;
};

namespace FoundationDiagnostics {

inline FoundationHealthReport healthReport(int commandCount) { return {.commandCount = commandCount}; }

}
