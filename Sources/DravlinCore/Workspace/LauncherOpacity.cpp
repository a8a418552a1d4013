#include "Workspace/LauncherOpacity.h"

#include <algorithm>
#include <cmath>

LauncherOpacity::LauncherOpacity(double opacity)
    : m_opacity(std::isfinite(opacity) ? std::clamp(opacity, minimum, maximum) : 0.96)
{
}
