#pragma once

#include "Pasteboard/X11Pasteboard.h"

// What XWayland makes of GNOME's clipboard. There the window manager stands for all native programs. When one of them
// ends or copies again, it goes on offering the former copy in a single format: of a password, the bare text.
class GnomePasteboard final : public X11Pasteboard {
public:
    bool isHandedOn(const PasteboardCopy& former, qint64 last) override;
    bool mayBringBackOlderText() override;
};
