#include "Network/HTTPDownload.h"

#include "Base/Files.h"
#include "Base/SHA256.h"
#include "Support/FullDisk.h"
#include "Support/TestServer.h"
#include "Support/Testing.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Client = TestServer::Client;
using Request = TestServer::Request;

namespace {

const QByteArray contents = QByteArray(100'000, 'a') + QByteArray(100'000, 'b');

HTTPDownload downloadFrom(const TestServer& server)
{
    return {{server.address()}, contents.size(), SHA256::hex(contents), 1min};
}

QByteArray read(const QString& path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

}

TEST(HTTPDownloadTests, savesTheFileForTheUserAlone)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"update.zip"_s);
    const TestServer server(TestServer::answering(200, contents));
    downloadFrom(server).save(path);
    EXPECT_TRUE(read(path) == contents);
    EXPECT_EQ(QFile::permissions(path) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
}

TEST(HTTPDownloadTests, leavesNothingOfAnythingElse)
{
    const auto sending = [](const QByteArray& bytes) {
        return [=](const Request&, Client& client) { client.send(bytes); };
    };
    const auto stallingAfter = [](const QByteArray& bytes) {
        return [=](const Request&, Client& client) {
            client.send(bytes);
            client.stall();
        };
    };
    QByteArray changed = contents;
    changed[150'000] = 'a';
    const std::tuple<std::string_view, TestServer::Script, const char*> cases[] = {
        {"a redirect", TestServer::answering(302, contents, {"Location: /"}), "httpStatus(302)"},
        {"an error", TestServer::answering(404, "gone"), "httpStatus(404)"},
        {"longer, announced", stallingAfter("HTTP/1.1 200 OK\r\nContent-Length: 200001\r\n\r\n"),
            "sizeMismatch(200000, 200001)"},
        {"longer", stallingAfter("HTTP/1.1 200 OK\r\n\r\nx" + contents), "responseTooLarge"},
        {"shorter", sending("HTTP/1.1 200 OK\r\n\r\nfew"), "sizeMismatch(200000, 3)"},
        {"empty", TestServer::answering(200, {}), "sizeMismatch(200000, 0)"},
        {"another", TestServer::answering(200, changed), "digestMismatch"},
        {"a stall", stallingAfter("HTTP/1.1 200 OK\r\n\r\n" + contents.first(70'000)), "timedOut"},
    };
    for (const auto& [name, script, failure] : cases) {
        SCOPED_TRACE(name);
        const QTemporaryDir folder;
        const TestServer server(script);
        HTTPDownload download = downloadFrom(server);
        if (name == "a stall")
            download.idle = 300ms;
        try {
            download.save(folder.filePath(u"update.zip"_s));
            ADD_FAILURE();
        } catch (const AnyError& error) {
            EXPECT_EQ(error.name(), QString::fromLatin1(failure));
        }
        EXPECT_TRUE(QDir(folder.path()).isEmpty(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot));
    }
}

TEST(HTTPDownloadTests, keepsTheFormerFileWhenTheDiskIsFull)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"update.zip"_s);
    const TestServer server(TestServer::answering(200, contents));
    const HTTPDownload download = downloadFrom(server);
    download.save(path);
    EXPECT_EQ(
        withFullDisk(150'000, [&] { return errorOf<FileError>([&] { download.save(path); }); }), FileError::diskFull);
    EXPECT_TRUE(read(path) == contents);
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files | QDir::Hidden).size(), 1);
}

TEST(HTTPDownloadTests, takesADocumentOnlyFromASuccess)
{
    const auto errorWith = [](int status) {
        const TestServer server(TestServer::answering(status, contents));
        return errorOf<DownloadError>([&] {
            const HTTPLimits limits{status == 200 ? contents.size() : 1, 1min, 1min};
            EXPECT_TRUE(downloadDocument({server.address()}, limits) == contents);
        });
    };
    EXPECT_EQ(errorWith(200), std::nullopt);
    for (const int status : {204, 302, 500})
        EXPECT_EQ(errorWith(status), DownloadError::httpStatus) << status;
}
