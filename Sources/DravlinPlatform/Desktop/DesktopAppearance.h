#pragma once

namespace DesktopAppearance {

// Whether the user chose the dark style, on desktops that keep this choice apart from their colours.
bool prefersDark();

}
