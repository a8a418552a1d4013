#pragma once

#include "Base/Files.h"
#include "Base/UserFolders.h"
#include "Extensions/ExtensionManifest.h"
#include "SDK/ExtensionSDKManifest.h"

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

// Installs as many JavaScript extensions and commands as Dravlin takes. The one called "zwiebel" answers two rows.
// Gives their folder.
inline QString installAnswers()
{
    using namespace Qt::StringLiterals;
    const QString all = UserFolders::applicationSupport() + "/Extensions/SDK"_L1;
    for (int number = 0; number < 64; ++number) {
        ExtensionSDKManifestV1 manifest{
            .id = u"answers%1"_s.arg(number), .name = u"Answers"_s, .version = u"1"_s, .commands = {}};
        for (int command = 0; command < 8; ++command) {
            manifest.commands.append({.id = u"c%1"_s.arg(command),
                .title = u"Look Up Project Number %1"_s.arg(8 * number + command),
                .keywords = {u"report"_s, u"window"_s},
                .entrypoint = u"answer.js"_s,
                .acceptsQuery = true,
                .timeoutMilliseconds = 5000,
                .maxResponseBytes = 1024});
        }
        if (number == 0)
            manifest.commands.first().title = u"Zwiebel"_s;
        const QString folder = u"%1/%2"_s.arg(all, manifest.id);
        Files::createFolder(folder);
        Files::write(folder + "/manifest.json"_L1, Json::encode(manifest));
        Files::write(folder + "/answer.js"_L1,
            "globalThis.__dravlinHandle = request => ({ protocolVersion: 1, requestID: request.requestID,"
            " status: 'success', results: [{ title: 'One' }, { title: 'Two' }] });");
    }
    return all;
}
