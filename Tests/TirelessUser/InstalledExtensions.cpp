#include "InstalledExtensions.h"

#include "Base/UserFolders.h"
#include "DravlinApp/Viewer.h"
#include "Extensions/ExtensionManifest.h"
#include "SDK/ExtensionSDKManifest.h"
#include "Support/Programs.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 patienceInMilliseconds = 30'000;
constexpr qint64 mostBytes = 64 * 1024;

// On another desktop, somebody else may run the same.
QString identifierOf(const QString& title)
{
    return u"%1.p%2"_s.arg(title.toLower()).arg(QCoreApplication::applicationPid());
}

QString folderOf(const QString& extension) { return UserFolders::applicationSupport() + "/Extensions/"_L1 + extension; }

void installScript(const QString& title, const QByteArray& program)
{
    const QString name = title.toLower(), folder = folderOf(name);
    writeFile(folder + "/manifest.json"_L1,
        Json::encode(ExtensionManifestV1{.id = identifierOf(title),
            .name = title,
            .version = u"1"_s,
            .commands = {{.id = name,
                .title = title,
                .executable = u"run"_s,
                .acceptsQuery = true,
                .timeoutMilliseconds = patienceInMilliseconds,
                .maxOutputBytes = mostBytes}}}));
    writeFile(folder + "/run"_L1, "#!/bin/sh\n" + program);
    QFile::setPermissions(folder + "/run"_L1, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

void installJavaScript(const QString& title, const QByteArray& code)
{
    const QString name = title.toLower(), folder = folderOf("SDK/"_L1 + name);
    writeFile(folder + "/manifest.json"_L1,
        Json::encode(ExtensionSDKManifestV1{.id = identifierOf(title),
            .name = title,
            .version = u"1"_s,
            .commands = {{.id = name,
                .title = title,
                .entrypoint = u"main.js"_s,
                .acceptsQuery = true,
                .timeoutMilliseconds = patienceInMilliseconds,
                .maxResponseBytes = mostBytes}}}));
    writeFile(folder + "/main.js"_L1, code);
}

}

void installExtensions()
{
    installScript(u"Greet"_s, "printf 'Hello %s' \"$1\"");
    installScript(u"Stumble"_s, "echo 'it broke: sorry' >&2; exit 1");
    installScript(u"Dawdle"_s, "trap '' TERM; sleep 100 & sleep 100; sleep 100");
    installJavaScript(u"Measure"_s, R"(globalThis.__dravlinHandle = request => ({
        protocolVersion: 1, requestID: request.requestID, status: "success",
        results: [{ title: `${request.query} measured`, copyText: `Length of ${request.query}` }]
    });)");
    installJavaScript(u"Brood"_s, "for (;;);");
}

bool isAnyExtensionRunning()
{
    return anyProcessHas("DRAVLIN_EXTENSION_ID=" + identifierOf(u"Dawdle"_s).toUtf8())
        || anyProcessHas("DRAVLIN_SDK_EXTENSION_ID=" + identifierOf(u"Brood"_s).toUtf8());
}
