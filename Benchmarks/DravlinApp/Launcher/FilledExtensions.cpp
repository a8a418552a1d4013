#include "DravlinApp/Launcher/FilledExtensions.h"

#include "Base/Files.h"
#include "Base/UserFolders.h"
#include "Extensions/ExtensionManifest.h"
#include "SDK/ExtensionSDKManifest.h"

#include <QFile>

using namespace Qt::StringLiterals;

namespace {

constexpr int extensionCount = 64;
constexpr int commandCount = 8;

QString folder() { return UserFolders::applicationSupport() + "/Extensions"_L1; }

// Of the command with that number in the extension with that number.
QString title(int extension, int command)
{
    return u"Look Up Project Number %1"_s.arg(commandCount * extension + command);
}

void installScripts(int number)
{
    const QString extension = "greetings"_L1 + QString::number(number);
    ExtensionManifestV1 manifest{.id = extension, .name = u"Greetings"_s, .version = u"1"_s, .commands = {}};
    for (int command = 0; command < commandCount; ++command) {
        manifest.commands.append({.id = u"c%1"_s.arg(command),
            .title = title(number, command),
            .keywords = {u"report"_s, u"window"_s},
            .executable = u"greet.sh"_s,
            .acceptsQuery = true,
            .timeoutMilliseconds = 5000,
            .maxOutputBytes = 1024});
    }
    if (number == 0)
        manifest.commands.first().title = u"Greet"_s;
    const QString path = folder() + u'/' + extension;
    Files::createFolder(path);
    Files::write(path + "/manifest.json"_L1, Json::encode(manifest));
    Files::write(path + "/greet.sh"_L1, "#!/bin/sh\necho \"Hello, $1!\"\n");
    QFile::setPermissions(path + "/greet.sh"_L1, QFile::ReadOwner | QFile::ExeOwner);
}

void installAnswers(int number)
{
    const QString extension = "answers"_L1 + QString::number(number);
    ExtensionSDKManifestV1 manifest{.id = extension, .name = u"Answers"_s, .version = u"1"_s, .commands = {}};
    for (int command = 0; command < commandCount; ++command) {
        manifest.commands.append({.id = u"c%1"_s.arg(command),
            .title = title(extensionCount + number, command),
            .keywords = {u"report"_s, u"window"_s},
            .entrypoint = u"answer.js"_s,
            .acceptsQuery = true,
            .timeoutMilliseconds = 5000,
            .maxResponseBytes = 1024});
    }
    if (number == 0)
        manifest.commands.first().title = u"Zwiebel"_s;
    const QString path = folder() + "/SDK/"_L1 + extension;
    Files::createFolder(path);
    Files::write(path + "/manifest.json"_L1, Json::encode(manifest));
    Files::write(path + "/answer.js"_L1,
        "globalThis.__dravlinHandle = request => ({ protocolVersion: 1, requestID: request.requestID,"
        " status: 'success', results: [{ title: 'One' }, { title: 'Two' }] });");
}

}

void fillExtensions()
{
    for (int number = 0; number < extensionCount; ++number) {
        installScripts(number);
        installAnswers(number);
    }
}

QString greetingScript() { return folder() + "/greetings0/greet.sh"_L1; }
