#include "SelfChecks/Fixtures.h"

#include "Base/Files.h"
#include "Base/UserFolders.h"
#include "System/PreferenceSuite.h"

#include <QDir>

#include <csignal>
#include <filesystem>
#include <thread>
#include <unistd.h>
#include <vector>

using namespace Qt::StringLiterals;

namespace {

std::mutex cleanUpLock;
std::vector<const CleanUp*> cleanUps; // the latest last

// Of a link only the link goes. QDir::removeRecursively would empty the folder that it leads to. A self-check that is
// ended may still be adding and removing files there, and each can end an attempt too soon.
void removeTree(const QString& path)
{
    std::error_code error;
    for (int attempt = 0; attempt < 100; ++attempt)
        if (std::filesystem::remove_all(QFile::encodeName(path).toStdString(), error) == 0) // nothing is left
            return;
}

// Gives the path without links.
QString newFolder(const QString& path)
{
    removeTree(path);
    if (QFileInfo::exists(path)) // a link that resists would lead the run, and its clean-up, into somebody's folder
        throw Error(FileError::unwritable, {path});
    Files::createFolder(path);
    return QFileInfo(path).canonicalFilePath();
}

}

CleanUp::CleanUp(std::function<void()> work) : m_work(std::move(work))
{
    const std::lock_guard lock(cleanUpLock);
    cleanUps.push_back(this);
}

CleanUp::~CleanUp()
{
    const std::lock_guard lock(cleanUpLock);
    std::erase(cleanUps, this);
    run();
}

void CleanUp::run() const
{
    try {
        m_work();
    } catch (const std::exception&) { // a later run won't find it in its way
    }
}

void cleanUpOnTermination()
{
    sigset_t signals;
    ::sigemptyset(&signals);
    for (const int signal : {SIGTERM, SIGINT, SIGHUP}) {
        struct sigaction action = {};
        ::sigaction(signal, nullptr, &action);
        if (action.sa_handler != SIG_IGN) // as after nohup
            ::sigaddset(&signals, signal);
    }
    ::pthread_sigmask(SIG_BLOCK, &signals, nullptr); // so that only the thread below gets them
    std::thread([signals] {
        int signal = 0;
        ::sigwait(&signals, &signal);
        cleanUpLock.lock(); // for good: the self-check gets no further than to the end of its first fixture
        for (auto cleanUp = cleanUps.rbegin(); cleanUp != cleanUps.rend(); ++cleanUp)
            (*cleanUp)->run();
        ::_exit(128 + signal);
    }).detach();
}

std::unique_lock<std::mutex> holdOffTermination() { return std::unique_lock(cleanUpLock); }

FixtureFolder FixtureFolder::temporary(const QString& prefix)
{
    return FixtureFolder(QDir::temp().filePath(prefix + newUpperCaseUUID()));
}

FixtureFolder FixtureFolder::inCaches(const QString& name)
{
    return FixtureFolder(UserFolders::caches() + u'/' + name);
}

FixtureFolder::FixtureFolder(const QString& path) : m_path(newFolder(path)), m_cleanUp([this] { removeTree(m_path); })
{
}

void makeLink(const QString& target, const QString& path)
{
    require(QFile::link(target, path), FileError::unwritable, {path});
}

PrivateSuite::PrivateSuite(const QString& prefix)
    : m_name(prefix + newUpperCaseUUID()), m_cleanUp([this] { PreferenceSuite(m_name).remove(); })
{
}
