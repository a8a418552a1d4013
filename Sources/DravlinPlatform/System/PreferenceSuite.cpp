#include "System/PreferenceSuite.h"

#include "Text/CanonicalText.h"

#include <QFileInfo>
#include <QStandardPaths>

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

PreferenceSuite::PreferenceSuite(const QString& name) : m_path(pathOf(name)) { }

// Throws FileError where nobody can tell what is stored by now.
void PreferenceSuite::takeNews() const
{
    auto file = Files::find(m_path);
    const Files::Stamp stamp = file ? Files::stampOf(file->get(), m_path) : Files::Stamp();
    if (stamp != m_stamp) {
        const QByteArray document = file ? Files::read(m_path, maximumSize) : "{}";
        m_stamp = stamp;
        m_file = std::move(file);
        m_isDamaged = false;
        try {
            m_values = std::make_shared<Json::Object>(Json::parse(document).as<Json::Object>());
        } catch (const Error<JsonError>& error) {
            m_isDamaged = true;
            qWarning("The preferences in %s can't be read: %s", qUtf8Printable(m_path), error.what());
        }
    }
    require(!m_isDamaged, FileError::unreadable, {m_path});
}

std::shared_ptr<const Json::Object> PreferenceSuite::knownValues() const
{
    const std::lock_guard lock(m_mutex);
    try {
        takeNews();
    } catch (const Error<FileError>&) {
        if (!m_values)
            throw;
    }
    return m_values;
}

std::shared_ptr<const Json::Object> PreferenceSuite::values() const
{
    static const auto none = std::make_shared<const Json::Object>();
    try {
        return knownValues();
    } catch (const Error<FileError>&) {
        return none;
    }
}

Json::Value PreferenceSuite::value(const QString& key) const { return values()->value(key); }

std::set<QString> PreferenceSuite::texts(const QString& key) const { return textsIn(*values(), key); }

void PreferenceSuite::change(const std::function<void(Json::Object&)>& change)
{
    const Descriptor turn = writersTurn(m_path);
    std::unique_lock reading(m_mutex);
    takeNews();
    Json::Object changed = *m_values;
    reading.unlock();

    change(changed);
    Files::write(m_path, Json::text({changed}, Json::Layout::indented));
    values(); // now, since the next look may fail, and then the last one counts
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
