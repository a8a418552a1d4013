#pragma once

#include "Json/JsonCoding.h"

// One change of the clipboard, as the monitor noticed it.
struct PasteboardChangeSnapshot {
    qint64 changeCount = 0;
    Date observedAt;

    static constexpr auto jsonFields()
    {
        using Self = PasteboardChangeSnapshot;
        return std::tuple(Json::Field("changeCount", &Self::changeCount), Json::Field("observedAt", &Self::observedAt));
    }
    bool operator==(const PasteboardChangeSnapshot&) const = default;
};
