#pragma once

#include "Json/JsonCoding.h"

// Takes any number and keeps it clamped, so that the launcher can always be seen.
class LauncherOpacity {
public:
    static constexpr double minimum = 0.72;
    static constexpr double maximum = 1.0;

    LauncherOpacity(double opacity); // 0.96 for infinity and not-a-number
    operator double() const { return m_opacity; }

    Json::Value toJson() const { return Json::write(m_opacity); }
    static LauncherOpacity fromJson(const Json::Value& value) { return Json::read<double>(value); }

private:
    double m_opacity;
};
