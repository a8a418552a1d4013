#pragma once

#include "Json/JsonCoding.h"

// A rectangle on screen, in points. One space holds all displays, and y grows downward.
struct WindowRect {
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;

    double maxX() const { return x + width; }
    double maxY() const { return y + height; }
    double area() const;
    double intersectionArea(const WindowRect& other) const;
    bool approximatelyEquals(const WindowRect& other, double tolerance) const;

    static constexpr auto jsonFields()
    {
        using Self = WindowRect;
        return std::tuple(Json::Field("x", &Self::x), Json::Field("y", &Self::y), Json::Field("width", &Self::width),
            Json::Field("height", &Self::height));
    }
    bool operator==(const WindowRect&) const = default;
};

// A window's place as fractions of a display's visible frame, so that it fits displays of any size.
struct NormalizedWindowRect {
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;

    // Stored and imported layouts hold any numbers; only valid ones may be applied.
    bool isValid() const;
    WindowRect denormalized(const WindowRect& visibleFrame) const;
    // The window pulled into the frame, each side at least a twentieth of it. Nothing when either has no area.
    static std::optional<NormalizedWindowRect> from(const WindowRect& frame, const WindowRect& visibleFrame);

    static constexpr auto jsonFields()
    {
        using Self = NormalizedWindowRect;
        return std::tuple(Json::Field("x", &Self::x), Json::Field("y", &Self::y), Json::Field("width", &Self::width),
            Json::Field("height", &Self::height));
    }
    bool operator==(const NormalizedWindowRect&) const = default;
};

struct WindowDisplayGeometry {
    QString id; // stays the same as long as the display is connected
    QString name;
    WindowRect visibleFrame; // what panels and docks leave free
    bool isMain = false;

    static constexpr auto jsonFields()
    {
        using Self = WindowDisplayGeometry;
        return std::tuple(Json::Field("id", &Self::id), Json::Field("name", &Self::name),
            Json::Field("visibleFrame", &Self::visibleFrame), Json::Field("isMain", &Self::isMain));
    }
    bool operator==(const WindowDisplayGeometry&) const = default;
};
