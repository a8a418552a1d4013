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

// The commands of the extension with that number: each like this one, with a title of its own.
template <typename Command>
QList<Command> commandsLike(Command command, int extension)
{
    command.keywords = {u"report"_s, u"window"_s};
    command.acceptsQuery = true;
    command.timeoutMilliseconds = 5000;
    QList<Command> commands;
    for (int number = 0; number < commandCount; ++number) {
        command.id = u"c%1"_s.arg(number);
        command.title = u"Look Up Project Number %1"_s.arg(commandCount * extension + number);
        commands.append(command);
    }
    return commands;
}

template <typename Manifest>
void install(const QString& path, const Manifest& manifest, const QString& program, const QByteArray& source)
{
    Files::createFolder(path);
    Files::write(path + "/manifest.json"_L1, Json::encode(manifest));
    Files::write(path + u'/' + program, source);
    QFile::setPermissions(path + u'/' + program, QFile::ReadOwner | QFile::ExeOwner);
}

void installScripts(int number)
{
    const QString id = "greetings"_L1 + QString::number(number);
    ScriptCommandManifest command;
    command.executable = u"greet.sh"_s;
    command.maxOutputBytes = 1024;
    ExtensionManifestV1 manifest{
        .id = id, .name = u"Greetings"_s, .version = u"1"_s, .commands = commandsLike(command, number)};
    if (number == 0)
        manifest.commands.first().title = u"Greet"_s;
    install(folder() + u'/' + id, manifest, command.executable, "#!/bin/sh\necho \"Hello, $1!\"\n");
}

void installAnswers(int number)
{
    const QString id = "answers"_L1 + QString::number(number);
    ExtensionSDKCommandManifest command;
    command.entrypoint = u"answer.js"_s;
    command.maxResponseBytes = 1024;
    ExtensionSDKManifestV1 manifest{
        .id = id, .name = u"Answers"_s, .version = u"1"_s, .commands = commandsLike(command, extensionCount + number)};
    if (number == 0)
        manifest.commands.first().title = u"Zwiebel"_s;
    install(folder() + "/SDK/"_L1 + id, manifest, command.entrypoint,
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
