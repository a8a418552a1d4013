#include "Settings/SettingsPages.h"

#include "Base/Publisher.h"
#include "Look/Label.h"

using namespace Qt::StringLiterals;

SettingsPage* updateSettings(const SettingsTools& tools)
{
    auto* const page = new SettingsPage(u"Updates"_s, u"Explicit, verified direct-distribution update checks."_s);
    const auto addNote = [page](const QString& text) { page->add(new Label(Label::Kind::quiet, text)); };
    page->add(Controls::button(u"Open Update Center"_s, [perform = tools.perform] { perform({u"updates.open"_s}); }));
    addNote(
        u"Updates are checked only from Dravlin's official %1 distribution service when you choose Check for Updates."_s
            .arg(Publisher::distributionHost));
    page->add(Controls::divider());
    addNote(u"Dravlin never checks at launch. Check for Updates is an explicit HTTPS action; Download Verified Update "
            "is a second explicit action. Downloaded artifacts are SHA-256 verified and staged only — never installed "
            "automatically."_s);
    addNote(u"Dravlin rejects unexpected origins, downgrades, mismatched files, and unverified releases. Downloaded "
            "updates are reviewed and never installed automatically."_s);
    return page;
}
