#include "Applications/InstalledApplications.h"
#include "Base/Files.h"
#include "Desktop/FocusedText.h"
#include "Support/RunningCompositor.h"

#include <QDir>

using namespace Qt::StringLiterals;

TEST(ActiveProgramDesktopTests, tellsATerminalThatTellsScreenReadersNothing)
{
    Files::write(QDir::homePath() + "/.local/share/applications/quiet.desktop"_L1,
        "[Desktop Entry]\nType=Application\nName=Quiet\nExec=true\nCategories=System;TerminalEmulator;\n");
    InstalledApplications::all();
    FocusedText::remember();
    EXPECT_EQ(FocusedText::before(), FocusedText::Kind::unknown);
    const RunningCompositor compositor(u"zwlr_foreign_toplevel_manager_v1"_s);
    FocusedText::remember();
    EXPECT_EQ(FocusedText::before(), FocusedText::Kind::terminal);
}
