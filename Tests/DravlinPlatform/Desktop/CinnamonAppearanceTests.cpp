#include "Desktop/DesktopAppearance.h"

#include "Base/Files.h"
#include "Support/Programs.h"
#include "Support/Testing.h"

#include <QDir>

using namespace Qt::StringLiterals;

TEST(CinnamonAppearanceTests, followsItsDarkMode)
{
    const QString folder = QDir::home().filePath(u"schemas"_s);
    Files::createFolder(folder);
    Files::write(folder + "/dark.gschema.xml"_L1, R"(<schemalist>
<enum id="scheme"><value nick="default" value="0"/><value nick="prefer-dark" value="1"/></enum>
<schema id="org.x.apps.portal" path="/org/x/apps/portal/"><key name="color-scheme" enum="scheme">
<default>"default"</default></key></schema></schemalist>)");
    outputOf(u"glib-compile-schemas"_s, {folder});
    qputenv("GSETTINGS_SCHEMA_DIR", folder.toUtf8());
    qputenv("GSETTINGS_BACKEND", "keyfile"); // which another program can change
    qputenv("XDG_CURRENT_DESKTOP", "X-Cinnamon");

    static bool isDark = false;
    DesktopAppearance::whenChanged([] { isDark = DesktopAppearance::prefersDark(); });
    EXPECT_FALSE(DesktopAppearance::prefersDark());
    outputOf(u"gsettings"_s, {u"set"_s, u"org.x.apps.portal"_s, u"color-scheme"_s, u"prefer-dark"_s});
    EXPECT_TRUE(comesTrue([] { return isDark; }));
}
