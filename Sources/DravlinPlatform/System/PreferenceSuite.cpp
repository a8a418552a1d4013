#include "System/PreferenceSuite.h"

#include "Base/Files.h"
#include "Text/CanonicalText.h"

#include <QFile>
#include <QFileInfo>
#include <QStandardPaths>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 maximumSize = 64 << 20;

QString pathOf(const QString& suite)
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/dravlin/"_L1 + suite
        + ".json"_L1;
}

// Keeps other writers out, in this process and in others, from reading the old values to having written the new ones.
class WriteLock {
public:
    explicit WriteLock(const QString& folder)
    {
        Files::createFolder(folder);
        const QString path = folder + "/.lock"_L1;
        m_file = ::open(QFile::encodeName(path).constData(), O_RDWR | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR);
        int result = -1;
        while (m_file >= 0 && (result = ::flock(m_file, LOCK_EX)) != 0 && errno == EINTR) { }
        if (result != 0) {
            ::close(m_file);
            throw Error(FileError::unwritable, {path});
        }
    }
    ~WriteLock() { ::close(m_file); }
    WriteLock(const WriteLock&) = delete;
    WriteLock& operator=(const WriteLock&) = delete;

private:
    int m_file;
};

std::set<QString> textsIn(const Json::Object& values, const QString& key)
{
    try {
        return Json::read<std::set<QString>>(values.value(key));
    } catch (const Error<JsonError>&) {
        return {};
    }
}

}

PreferenceSuite::PreferenceSuite(const QString& name) : m_path(pathOf(name)), m_values(std::make_shared<Json::Object>())
{
}

PreferenceSuite::~PreferenceSuite() { ::close(m_file); }

PreferenceSuite::Stamp PreferenceSuite::stampOf(int file)
{
    struct stat status;
    if (::fstat(file, &status) != 0)
        return {};
    return {
        qint64(status.st_dev), qint64(status.st_ino), status.st_size, status.st_mtim.tv_sec, status.st_mtim.tv_nsec};
}

void PreferenceSuite::refresh() const
{
    const int file = ::open(QFile::encodeName(m_path).constData(), O_PATH | O_CLOEXEC);
    const Stamp stamp = stampOf(file);
    if (stamp == m_stamp) {
        ::close(file);
        return;
    }
    ::close(std::exchange(m_file, file));
    m_stamp = stamp;
    m_values = std::make_shared<Json::Object>();
    m_isDamaged = false;
    if (file < 0)
        return;
    try {
        const QByteArray document = Files::read("/proc/self/fd/"_L1 + QString::number(file), maximumSize);
        m_values = std::make_shared<Json::Object>(Json::parse(document).as<Json::Object>());
    } catch (const AnyError& error) {
        m_isDamaged = true;
        qWarning("The preferences in %s can't be read: %s", qUtf8Printable(m_path), error.what());
    }
}

std::shared_ptr<const Json::Object> PreferenceSuite::values() const
{
    const std::lock_guard lock(m_mutex);
    refresh();
    return m_values;
}

Json::Value PreferenceSuite::value(const QString& key) const { return values()->value(key); }

std::set<QString> PreferenceSuite::texts(const QString& key) const { return textsIn(*values(), key); }

void PreferenceSuite::change(const std::function<void(Json::Object&)>& change)
{
    const WriteLock lock(QFileInfo(m_path).path());
    std::unique_lock reading(m_mutex);
    if (m_isDamaged)
        m_stamp.fill(-1); // no file has this one: what kept ours from being read may be over
    refresh();
    Json::Object changed = *m_values;
    const bool isDamaged = m_isDamaged;
    reading.unlock();

    change(changed);
    const QByteArray text = Json::text({changed}, Json::Layout::indented);
    if (isDamaged)
        Files::writeAndKeepUnusable(m_path, text);
    else
        Files::write(m_path, text);
}

void PreferenceSuite::changeTexts(const QString& key, const std::function<void(std::set<QString>&)>& change)
{
    this->change([&](Json::Object& values) {
        std::set<QString> texts = textsIn(values, key);
        change(texts);
        QStringList sorted(texts.begin(), texts.end());
        std::stable_sort(sorted.begin(), sorted.end(),
            [](const QString& left, const QString& right) { return CanonicalText::compare(left, right) < 0; });
        values[key] = Json::write(sorted);
    });
}

void PreferenceSuite::remove()
{
    const WriteLock lock(QFileInfo(m_path).path());
    QFile::remove(m_path);
}
