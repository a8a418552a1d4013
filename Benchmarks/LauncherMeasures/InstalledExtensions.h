#pragma once

#include "Base/Files.h"
#include "Base/UserFolders.h"
#include "Extensions/ExtensionManifest.h"

#include <QFile>

// Installs a script extension whose command "greet" prints one line. Gives the script's path.
inline QString installGreeting()
{
    using namespace Qt::StringLiterals;
    const QString folder = UserFolders::applicationSupport() + "/Extensions/greeting"_L1;
    const ScriptCommandManifest greet{.id = u"greet"_s,
        .title = u"Greet"_s,
        .executable = u"greet.sh"_s,
        .acceptsQuery = true,
        .timeoutMilliseconds = 5000,
        .maxOutputBytes = 1024};
    Files::createFolder(folder);
    Files::write(folder + "/manifest.json"_L1,
        Json::encode(
            ExtensionManifestV1{.id = u"greeting"_s, .name = u"Greeting"_s, .version = u"1"_s, .commands = {greet}}));
    const QString script = folder + u'/' + greet.executable;
    Files::write(script, "#!/bin/sh\necho \"Hello, $1!\"\n");
    QFile::setPermissions(script, QFile::ReadOwner | QFile::ExeOwner);
    return script;
}
