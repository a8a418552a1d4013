#include "Actions/CommandDispatch.h"

#include "DravlinApp/Actions/RecordTesting.h"
#include "DravlinApp/Dialogs.h"

using namespace Qt::StringLiterals;

namespace {

class WindowCommandsTests : public RecordTesting { };

}

// There is no desktop here, so this is also how it ends where windows can't be moved.
TEST_F(WindowCommandsTests, askForTheNameOfALayout)
{
    const std::pair<QString, QString> cases[] = {
        {u"  "_s, u"A window layout name is required."_s},
        {u"Corner"_s, u"Saving a window layout needs an X server with the XTEST extension and a window manager."_s},
    };
    for (const auto& [name, said] : cases) {
        performCommand(launcher, CommandID{u"window.save-layout"_s});
        const OpenDialog form(u"Save Current Window Layout"_s);
        form.fill(u"Layout name"_s, name);
        launcher.hide(); // for a tool window, which keeps the keyboard
        form.press(u"Save"_s);
        EXPECT_TRUE(launcher.says(said));
        EXPECT_EQ(launcher.state, TestLauncher::State::hidden);
        launcher.show();
        EXPECT_FALSE(form.isOpen());
    }
    performCommand(launcher, CommandID{u"window.left-half"_s});
    EXPECT_TRUE(launcher.says(u"Window management needs an X server with the XTEST extension and a window manager."_s));
    EXPECT_EQ(launcher.state, TestLauncher::State::open);
}
