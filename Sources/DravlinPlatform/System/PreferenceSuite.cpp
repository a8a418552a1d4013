#include "System/PreferenceSuite.h"

#include "Base/Files.h"
#include "Text/CanonicalText.h"

#include <QFile>
#include <QFileInfo>
#include <QStandardPaths>

#include <fcntl.h>
#include <sys/stat.h>

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 maximumSize = 64 << 20;

QString pathOf(const QString& suite)
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/dravlin/"_L1 + suite
        + ".json"_L1;
}

// Keeps other writers out, from reading the old values to having written the new ones.
Descriptor writersTurn(const QString& path)
{
    const QString folder = QFileInfo(path).path();
    Files::createFolder(folder);
    return Files::lockFolder(folder);
}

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

PreferenceSuite::Stamp PreferenceSuite::stampOf(const Descriptor& file)
{
    struct stat status;
    if (::fstat(file.get(), &status) != 0)
        return {};
    return {
        qint64(status.st_dev), qint64(status.st_ino), status.st_size, status.st_mtim.tv_sec, status.st_mtim.tv_nsec};
}

void PreferenceSuite::refresh() const
{
    Descriptor file(::open(QFile::encodeName(m_path).constData(), O_PATH | O_CLOEXEC));
    const Stamp stamp = stampOf(file);
    if (stamp == m_stamp)
        return;
    m_file = std::move(file);
    m_stamp = stamp;
    m_values = std::make_shared<Json::Object>();
    m_isDamaged = false;
    if (m_file.get() < 0)
        return;
    try {
        const QByteArray document = Files::read("/proc/self/fd/"_L1 + QString::number(m_file.get()), maximumSize);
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
    const Descriptor turn = writersTurn(m_path);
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
    const Descriptor turn = writersTurn(m_path);
    Files::remove(m_path);
}
